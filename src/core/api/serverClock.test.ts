import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { apiClient } from './apiClient';
import { scriptServer } from './scriptedServer';
import { serverNow } from './serverClock';

const CALL = 'PATCH /drivers/me/location';

/** Starts at a full second: a `Date` header leaves out the milliseconds, and the correction depends on them. */
beforeEach(() => void jest.useFakeTimers({ now: Math.ceil(Date.now() / 1_000) * 1_000 }));
afterEach(() => void jest.useRealTimers());

/** Lets a server answer whose clock is ahead of the phone's by `aheadMs`. */
async function answer(aheadMs: number, { takesMs = 100, status = 200, headers = {} } = {}) {
  const date = new Date(Date.now() + takesMs / 2 + aheadMs).toUTCString();
  scriptServer({ [CALL]: { status, afterMs: takesMs, headers: { date, ...headers } } });
  const call = apiClient.patch('/drivers/me/location').catch(() => {});
  await jest.advanceTimersByTimeAsync(takesMs);
  await call;
}
const correction = () => serverNow() - Date.now();

test('the server’s answers correct a wrong clock of the phone', async () => {
  await answer(1_200);
  expect(correction()).toBe(0);

  await answer(40_000, { status: 409 });
  expect(Math.abs(correction() - 40_000)).toBeLessThan(1_100);
  const before = correction();
  await answer(40_000);
  expect(correction()).toBe(before); // the correction does not change with each answer

  await answer(-300_000);
  expect(Math.abs(correction() + 300_000)).toBeLessThan(1_100);
  await answer(0); // the phone has set its clock
  expect(correction()).toBe(0);
});

test('slow, cached and malformed answers do not change the correction', async () => {
  await answer(0);
  await answer(-4_000, { takesMs: 9_000 }); // the server wrote its `Date` right after the request
  await answer(-60_000, { headers: { 'cache-control': 'public, max-age=300' } });
  await answer(0, { headers: { date: 'yesterday' } });
  expect(correction()).toBe(0);
});
