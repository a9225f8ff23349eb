/*
 * Checks `resourceCachePolicy` with one table, where each row gives the headers of an answer and
 * the three values expected from them.
 */
import { expect, test } from '@jest/globals';
import { resourceCachePolicy } from './resourceCachePolicy';

const CAP = 900_000;

// `max-age=600` with an age of 100 leaves 500 s. An age of 70 against 60 gives 0, not a negative
// time, and `s-maxage` is not taken for `max-age`. Rows that are not storable still have their
// other two values checked.
test.each([
  // headers                                                           storable  freshMs   stale allowed
  [{}, true, CAP, true],
  [{ 'Cache-Control': 'public, max-age=3600' }, true, CAP, true],
  [{ 'Cache-Control': 'max-age=600', Age: '100' }, true, 500_000, true],
  [{ 'Cache-Control': 'Max-Age = "60", must-revalidate' }, true, 60_000, false],
  [{ 'Cache-Control': 's-maxage=60' }, true, CAP, true],
  [{ 'Cache-Control': 'max-age=60', Age: '-5' }, true, 60_000, true],
  [{ 'Cache-Control': 'max-age=60', Age: '70' }, true, 0, true],
  [{ Expires: 'Fri, 01 Jan 2027 00:05:00 GMT', Date: 'Fri, 01 Jan 2027 00:00:00 GMT' }, true, 300_000, true],
  [{ Expires: '0' }, true, 0, true],
  [{ 'Cache-Control': 'No-Cache' }, false, CAP, true],
  [{ 'Cache-Control': 'private, max-age=60' }, false, 60_000, true],
  [{ Vary: ' * ' }, false, CAP, true],
  [{ Vary: 'Accept' }, true, CAP, true],
])('%j: storable %s, fresh for %s ms, stale allowed %s', (headers, storable, freshMs, staleAllowed) => {
  expect(resourceCachePolicy(new Headers(headers as Record<string, string>), CAP)).toEqual({
    storable,
    freshMs,
    staleAllowed,
  });
});
