import { expect, test } from '@jest/globals';
import { privateDateLabel, privateGenderLabel } from './privateLabels';

test.each([
  ['2026-11-02T20:30:00.000Z', '02/11/2026'], // already the 3rd in Vietnam: the written day counts
  ['1990-02-28', '28/02/1990'],
  ['02/11/2026', '02/11/2026'],
  ['', undefined],
  [null, undefined],
])('the day of %s', (text, label) => {
  expect(privateDateLabel(text)).toBe(label);
});

test('a gender in words, unknown ones as they are', () => {
  expect(['female', 'MALE', 'X', '', null].map(privateGenderLabel)).toEqual(['Nữ', 'Nam', 'X', undefined, undefined]);
});
