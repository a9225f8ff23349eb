/*
 * Checks how the times in a server answer become moments of the phone's own clock, and which
 * answers are refused. The helper builds each answer from offsets to its `serverTime` and passes a
 * fixed `now`, so the expected values are plain sums on `NOW`.
 */
import { expect, test } from '@jest/globals';
import { phoneChangeDeadlines } from './phoneChangeDeadlines';

const NOW = 5_000_000;
const SERVER = Date.UTC(2026, 0, 31); // a clock of its own
const MINUTE = 60_000;

const deadlines = (requestMs: number, codeMs: number | null, retryAfterSec: number) =>
  phoneChangeDeadlines(
    {
      requestId: 'r1',
      phone: '0912345678',
      status: 'ACTIVE',
      serverTime: new Date(SERVER).toISOString(),
      requestExpiresAt: new Date(SERVER + requestMs).toISOString(),
      otpExpiresAt: codeMs === null ? '' : new Date(SERVER + codeMs).toISOString(),
      retryAfterSec,
    },
    NOW,
  );

test.each([
  ['a code that was sent', 30 * MINUTE, 5 * MINUTE, 60],
  ['none was sent yet', 30 * MINUTE, null, 0],
])('the deadlines follow the phone’s clock: %s', (_case, requestMs, codeMs, retryAfterSec) => {
  expect(deadlines(requestMs, codeMs, retryAfterSec)).toEqual({
    expiresAt: NOW + requestMs,
    otpExpiresAt: codeMs === null ? null : NOW + codeMs,
    retryAt: NOW + retryAfterSec * 1000,
  });
});

test('what has ended ends now', () => {
  // Both offsets lie in the past, so they are clamped to 0 and the result is `NOW`, not `NOW -
  // MINUTE`.
  expect(deadlines(-MINUTE, -2 * MINUTE, 0)).toEqual({ expiresAt: NOW, otpExpiresAt: NOW, retryAt: NOW });
});

// The first two rows exceed their limit by one millisecond. `NaN` is refused because `NaN >= 0` is
// false.
test.each([
  ['a request of more than half an hour', 30 * MINUTE + 1, null, 0],
  ['a code of more than five minutes', 30 * MINUTE, 5 * MINUTE + 1, 0],
  ['a code that outlives its request', MINUTE, 2 * MINUTE, 0],
  ['no wait named', 30 * MINUTE, null, Number.NaN],
  ['a wait that is none', 30 * MINUTE, null, -1],
])('refused: %s', (_case, requestMs, codeMs, retryAfterSec) => {
  expect(() => deadlines(requestMs, codeMs, retryAfterSec)).toThrow('Yêu cầu xác minh chưa hợp lệ.');
});
