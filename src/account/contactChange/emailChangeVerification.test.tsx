/*
 * Checks the hook that verifies a new e-mail address, from the call that starts it to the proof or
 * the cancellation. `saveAddress` sets up the server, renders a small form, starts the
 * verification and returns a way to read how its promise has settled. The tests then act as the
 * user through the code field, the popups and the back button. Cooldowns outlive a rendering, and
 * some tests depend on that by opening the form twice.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, leaveScreen, OnScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { clearOtpRequestCooldown } from '@/core/signIn/otpRequests';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { isEmailVerificationCancelled, useEmailChangeVerification } from './useEmailChangeVerification';

const EMAIL = 'hung.moi@gmail.com';
const OPEN = 'GET /me/email-verification';
const REQUEST = 'POST /me/email-verification/request';
const VERIFY = 'POST /me/email-verification/verify';
const MINUTE = 60_000;

const inMs = (ms: number) => new Date(Date.now() + ms).toISOString();
/**
 * The code is valid for five minutes from the call, and `changes` comes last so that a test can
 * replace any field.
 */
const aCode = (changes = {}) => ({
  requestId: 'e1',
  email: EMAIL,
  status: 'PENDING',
  challenge: 'c1',
  serverTime: inMs(0),
  expiresAt: inMs(5 * MINUTE),
  retryAfterSec: 0,
  ...changes,
});
const aProof = () => ({ data: { email: EMAIL, proof: 'p1', serverTime: inMs(0), expiresAt: inMs(15 * MINUTE) } });

type Script = Record<string, ScriptedAnswer | (() => ScriptedAnswer) | (ScriptedAnswer | (() => ScriptedAnswer))[]>;

/**
 * Holds the hook's function outside the component, so that a test can call it as a form's save
 * handler would.
 */
let verifyEmail: ReturnType<typeof useEmailChangeVerification>['verifyEmail'];

function Form() {
  const email = useEmailChangeVerification();
  useEffect(() => {
    verifyEmail = email.verifyEmail;
  }, [email.verifyEmail]);
  // While a verification is open the hook supplies its page, which takes the place of the form.
  // Seeing 'Hồ sơ' again therefore means that the verification has ended.
  return email.verification ?? <Text>Hồ sơ</Text>;
}

/** A form that has just been told to save a new address. */
async function saveAddress(script: Script = {}, address = ' Hung.Moi@gmail.com') {
  // The script is spread last, so a test names only the answers that differ from the normal
  // course.
  const server = scriptServer({
    [OPEN]: { data: null },
    [REQUEST]: () => ({ data: aCode() }),
    [VERIFY]: aProof,
    ...script,
  });
  await render(<Form />, { wrapper: OnScreen });
  await later(0);

  // This value stays until the promise settles, so a test can tell a verification that is still
  // open from a finished or cancelled one.
  let outcome: unknown = 'still open';
  const start = () => verifyEmail(address);
  // The promise is not awaited here, because it settles only after the user has entered a code or
  // left, which happens later in the test.
  await act(async () => {
    start().then(
      (proof) => (outcome = proof),
      (error) => (outcome = isEmailVerificationCancelled(error) ? 'cancelled' : error),
    );
  });
  await later(100);
  return { server, start, outcome: () => outcome };
}

const typeCode = async (code: string) => {
  await fireEvent.changeText(screen.getByLabelText('Mã xác minh'), code);
  await later(500);
};

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearOtpRequestCooldown('email:driver:hung');
  const profile = { id: 'hung', role: 'driver', phone: '0907654321' } as const;
  useAuthStore.setState({ token: 'token', role: 'driver', profile });
});

afterEach(async () => {
  await later(1_000); // the next popup comes a moment after the last one
  jest.useRealTimers();
});

test('the user looks the code up in another app and corrects a wrong one, and the form gets the proof', async () => {
  const { server, start, outcome } = await saveAddress({
    [VERIFY]: [{ status: 400, data: { code: 'EMAIL_VERIFICATION_INVALID' } }, aProof],
  });
  expect(screen.getByText(EMAIL)).toBeTruthy();
  // A second start while the first is open is rejected and leaves the first one running.
  await expect(start()).rejects.toThrow('Đang xác minh Gmail.');
  await appIs('background');
  await later(MINUTE);
  await appIs('active');
  // One of the five minutes went by in the other app, so the countdown must include the time in
  // the background.
  expect(screen.getByText('Mã hết hạn sau 4:00')).toBeTruthy();

  await typeCode('111111');
  expect(shownAlert()?.title).toBe('Mã xác minh sai hoặc đã hết hạn.');
  await act(async () => pressAlert('OK'));
  await typeCode('123456');
  expect(outcome()).toBe('p1');
  expect(screen.getByText('Hồ sơ')).toBeTruthy();
  // The wrong code was corrected with the same challenge; no second code was requested.
  expect(server.calls().filter((call) => call === REQUEST)).toHaveLength(1);
});

test('a code that was sent before is still used, and is sent again if its answer was lost', async () => {
  const { server, outcome } = await saveAddress({
    // The server already has a pending code for this very address, which is why no request appears
    // in the calls at the end.
    [OPEN]: () => ({ data: aCode() }),
    [VERIFY]: ['lost', aProof],
  });
  await typeCode('123456');
  await later(10_000);
  expect(shownAlert()?.message).toMatch(/^Chưa xác nhận được kết quả/);
  await act(async () => pressAlert('Đóng'));
  // The retry sends the code that is already in the field; the user does not type it again.
  await fireEvent.press(screen.getByText('Thử lại'));
  await later(100);
  expect(outcome()).toBe('p1');
  expect(server.calls()).toEqual([OPEN, VERIFY, VERIFY]);
});

test('after the code for one address, the user has to wait for a code to another, and sees for how long', async () => {
  const { outcome } = await saveAddress();
  await fireEvent.press(screen.getByLabelText('Quay lại'));
  await later(0);
  expect(outcome()).toBe('cancelled');

  await screen.unmount();
  // The pending code belongs to another address than the one being saved, so it cannot be used
  // here. The cooldown from the first part still applies, as only `beforeEach` clears it.
  const second = await saveAddress({ [OPEN]: () => ({ data: aCode({ email: 'khac@gmail.com' }) }) });
  // Both answers have `retryAfterSec` 0, yet a wait of four to five minutes is shown, which is in
  // the range of the code's own lifetime.
  expect(screen.getByText(/^Yêu cầu lại sau [45]:/)).toBeTruthy();
  expect(second.server.calls()).not.toContain(REQUEST);
  await leaveScreen();
  expect(second.outcome()).toBe('cancelled');
});

test('too many wrong codes for one address lock the entry for that address only', async () => {
  // Opens the form anew for an address that already has a pending code, and tells whether its
  // entry is locked. The lock has to survive the unmounting to be seen here.
  const isClosedFor = async (email: string) => {
    await screen.unmount();
    await saveAddress({ [OPEN]: () => ({ data: aCode({ email }) }) }, email);
    return screen.queryByText(/^Thử lại sau 1:/) !== null;
  };
  // 90 seconds are shown as 1:30 and count down, so the pattern '1:' fits for the first half
  // minute.
  await saveAddress({ [VERIFY]: { status: 429, data: { retryAfterSec: 90 } } });
  await typeCode('111111');
  await act(async () => pressAlert('Đóng'));
  expect(screen.getByText(/^Thử lại sau 1:/)).toBeTruthy();
  // The two checks run one after the other, since each unmounts what the previous one rendered.
  expect([await isClosedFor(EMAIL), await isClosedFor('khac@gmail.com')]).toEqual([true, false]);
});

// The table is built while the file loads, before the fake clock is set. `refused` is therefore
// wrapped in a function, as its answer contains times, while `taken` has none and can be called at
// once.
test.each([
  ['the address is somebody else’s', { [REQUEST]: taken() }, 'Email này đã được dùng.'],
  ['an operator has refused it', { [OPEN]: () => ({ data: refused() }) }, 'Không phải của bạn.'],
])('%s: the user reads it and is back at the form', async (_name, script: Script, message) => {
  const { outcome } = await saveAddress(script);
  expect(shownAlert()?.message).toBe(message);
  await act(async () => pressAlert('Đóng'));
  await later(100);
  expect(outcome()).toBe('cancelled');
});

function taken(): ScriptedAnswer {
  return { status: 409, data: { code: 'EMAIL_ALREADY_REGISTERED', error: 'Email này đã được dùng.' } };
}
function refused() {
  return aCode({ status: 'REJECTED', rejectionReason: 'Không phải của bạn.' });
}
