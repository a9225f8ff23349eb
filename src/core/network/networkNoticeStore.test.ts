/*
 * Checks when the store shows a notice, how often, and that each `onDismiss` is answered. `fail`
 * does what a lost request does: it starts an incident, then asks for the notice. `setState`
 * resets only the named fields, so versions and ids go on rising between tests and are compared
 * with earlier values.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { testDevice } from '@/platform/testDevice';
import { useNetworkNoticeStore } from './networkNoticeStore';

const store = () => useNetworkNoticeStore.getState();
const fail = (onDismiss?: () => void) => {
  store().markFailure();
  store().show('Không thể kết nối', 'Mạng không ổn định.', { onDismiss });
};

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useNetworkNoticeStore.setState({ lastShownAt: null, incidentActive: false, notice: null });
});
afterEach(() => {
  jest.useRealTimers();
});

test('many failures make one notice, at most once a minute, also across screens and recoveries', () => {
  const refused = jest.fn();
  fail();
  const first = store().notice;
  expect(first).toMatchObject({ title: 'Không thể kết nối', buttons: [{ text: 'Đóng' }] });
  // A refused notice calls its own `onDismiss` at once and leaves the open one untouched.
  fail(refused);
  expect(store().notice).toBe(first);
  expect(refused).toHaveBeenCalledTimes(1);

  store().recover();
  store().invalidateScope();
  // Measured by this clock, the notice's age would be about −3,600,000 ms, and the limit would
  // hold for an extra hour.
  jest.setSystemTime(Date.now() - 3_600_000); // the phone's clock is put right
  // At 59,999 ms the notice is still refused; at 60,000 it is allowed, since the age must be below
  // the limit to block.
  jest.advanceTimersByTime(59_999);
  fail();
  expect(store().notice).toBeNull();
  jest.advanceTimersByTime(1);
  fail();
  expect(store().notice?.id).toBe((first?.id ?? 0) + 1);
});

test('nothing is shown without an incident or in the background', () => {
  store().show('Không thể kết nối', 'Mạng không ổn định.');
  expect(store().notice).toBeNull();
  testDevice.set('appState', 'background');
  fail();
  expect(store().notice).toBeNull();
  // A refused notice does not start the minute, so the next one in the foreground may appear at
  // once.
  expect(store().lastShownAt).toBeNull();
});

test('a failure older than the last answer starts no incident', () => {
  const { recoveryVersion } = store();
  store().recover();
  expect(store().markFailure(recoveryVersion)).toBe(false);
  expect(store().incidentActive).toBe(false);
  expect(store().markFailure(recoveryVersion + 1)).toBe(true);
  expect(store().incidentActive).toBe(true);
});

test('onDismiss runs only once, and its failure is only logged', () => {
  const warning = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const closed = jest.fn(() => {
    throw new Error('broken');
  });
  fail(closed);
  const id = store().notice?.id ?? 0;
  store().dismiss(id + 1);
  expect(store().notice).not.toBeNull();
  // `recover` closes the notice and runs the callback. The two calls after it find no notice, so
  // neither runs it again.
  store().recover();
  store().dismiss(id);
  store().invalidateScope();
  expect(store().notice).toBeNull();
  expect(closed).toHaveBeenCalledTimes(1);
  expect(warning).toHaveBeenCalledTimes(1);
});
