/*
 * Checks which refused answers end a session, and when the two notices about it appear or stay
 * away. The table calls the checks directly; the other tests move fake time and act as the user by
 * reading and pressing a fake alert. What a notice remembers of its last showing lives in the
 * module, so it outlasts a single test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import {
  isAccountLockedResponse,
  shouldInvalidateAccountSession,
  showAccountLockedNotice,
  showSessionReplacedNotice,
} from './forcedSignOut';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

afterEach(() => {
  jest.useRealTimers();
});

test.each([
  [401, '/rides/1', {}, true],
  [403, '/rides/1', { code: 'ACCOUNT_LOCKED' }, true],
  [403, '/rides/1', { error: 'Tài khoản đã bị khoá.' }, true],
  [403, '/rides/1', { error: 'Tài khoản đã bị khóa.' }, true],
  [403, '/rides/1', { error: 'Không phải chuyến của bạn.' }, false],
  [409, '/rides/', { error: 'Voucher đã bị khóa.' }, false],
  [404, '/me/', null, true],
  [404, '/drivers/me?fresh=1', null, true],
  [404, '/me/preferences', null, false],
  [404, '/drivers/me/earnings', null, false],
  [500, '/me', null, false],
  [undefined, '/me', null, false],
])('answer %s to %s with %j ends the session: %s', (status, path, body, ends) => {
  expect(shouldInvalidateAccountSession(status, path, body)).toBe(ends);
  // Of the answers that end a session, only the 403 ones count as a lock; a 401 or a missing
  // profile does not.
  expect(isAccountLockedResponse(status, body)).toBe(ends && status === 403);
});

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

test('the notice of a replaced session is shown once, even if several callers ask for it', async () => {
  const notices = Promise.all([showSessionReplacedNotice(), showSessionReplacedNotice()]);
  await later(0);
  expect(shownAlert()?.message).toContain('đã đăng nhập trên thiết bị khác');
  pressAlert('Đóng');
  await notices;
  // Falls within the 1,500 ms after the closing, so this call returns without queueing an alert.
  await showSessionReplacedNotice(); // a last request comes back refused
  await later(1_000);
  expect(shownAlert()).toBeNull();

  // With the 1,000 ms before, exactly 1,500 ms have passed, and the pause no longer holds.
  await later(500);
  void showSessionReplacedNotice();
  await later(0);
  pressAlert('Đóng'); // after the pause, the notice is shown again
  await later(1_000);
});

test('after each press, the user reads that the account is locked', async () => {
  for (const _press of [1, 2]) {
    // A check of its own lifts the pause, so the second round shows the alert only 400 ms after
    // the first.
    const notice = showAccountLockedNotice(() => true);
    await later(0);
    expect(shownAlert()?.title).toBe('Tài khoản bị khóa');
    pressAlert('Đóng');
    await notice;
    await later(400);
  }
  await later(1_500);
});

test('a notice that is no longer relevant is not shown, unless it is relevant for another caller', async () => {
  let wanted = true;
  void showAccountLockedNotice(() => wanted);
  // The check was true at the call and is asked again before the alert opens.
  wanted = false;
  await later(1_000);
  expect(shownAlert()).toBeNull();

  wanted = true;
  void showAccountLockedNotice(() => wanted);
  // Joins the waiting notice with a check that stays true, which is enough to show it.
  void showAccountLockedNotice();
  wanted = false;
  await later(1_000);
  expect(shownAlert()?.title).toBe('Tài khoản bị khóa');
});
