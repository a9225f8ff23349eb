/*
 * Checks `resolveWithin` with a promise that fulfils, one that rejects and one that never settles.
 * The timers are fake, so the 100 ms pass at once.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { resolveWithin } from './resolveWithin';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('a value is passed on; after a failure, or without an answer in time, the fallback counts', async () => {
  await expect(resolveWithin(Promise.resolve('value'), 100, 'fallback')).resolves.toBe('value');
  await expect(resolveWithin(Promise.reject(new Error('broken')), 100, 'fallback')).resolves.toBe('fallback');
  // Both settled promises have cleared their timeouts; one left running would be counted here.
  expect(jest.getTimerCount()).toBe(0);

  const silent = resolveWithin(new Promise(() => {}), 100, 'fallback');
  jest.advanceTimersByTime(100);
  await expect(silent).resolves.toBe('fallback');
});
