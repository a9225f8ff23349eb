import { expect, test } from '@jest/globals';
import { pathId } from './pathId';

test.each([
  ['r-1', 'r-1'],
  ['../me', '..%2Fme'],
  ['a?b#c', 'a%3Fb%23c'],
  ['...', '...'],
])('the id %s stays one segment of a path', (id, segment) => {
  expect(pathId(id)).toBe(segment);
});

test.each(['', '.', '..'])('the id "%s" would change the path and is refused', (id) => {
  expect(() => pathId(id)).toThrow();
});
