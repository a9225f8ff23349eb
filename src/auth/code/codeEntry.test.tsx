/*
 * Exercises the status countdown, the code entry, the cursor placement and the six-cell field
 * under fake timers, so that minutes of waiting pass at once. The status tests run the hook
 * against scripted server answers and count the requests that arrive. The entry tests need no
 * server: each verification is a promise that the test settles by hand, which lets it type, leave
 * or switch apps while one is pending. Hooks and components are rendered inside `OnScreen`, and
 * the tests then move the app or the screen in and out of view.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { useNavigation } from '@react-navigation/native';
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native';
import { type ComponentRef, useEffect } from 'react';
import { TextInput } from 'react-native';
import { apiClient } from '@/core/api/apiClient';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { useAuthStore } from '@/core/session/authStore';
import type { OtpAvailabilityState } from '@/core/signIn/otpRequests';
import { expiredOtpError, OTP_INVALID_MESSAGE } from '@/core/signIn/otpTexts';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { PinCodeInput } from './PinCodeInput';
import { useCodeInputFocus } from './useCodeInputFocus';
import { useOtpAvailability } from './useOtpAvailability';
import { type OtpCodeEntryOptions, useOtpCodeEntry } from './useOtpCodeEntry';

const STATUS = 'POST /auth/otp/status';

/** Advances second by second, because each second may draw the screen again. */
async function seconds(count: number) {
  for (let second = 0; second < count; second++) await later(1_000);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: null });
});

afterEach(() => void jest.useRealTimers());

/** A code that is valid for `validMs`, on a server whose clock is two hours ahead. */
function aCode(validMs: number, status: OtpAvailabilityState['status'] = 'ACTIVE'): OtpAvailabilityState {
  // The two hours cancel out, because the hook takes only `expiresAt` minus `serverTime` and adds
  // that to the phone's clock. With `validMs` 90,000 it shows 90 seconds; comparing `expiresAt`
  // directly with the phone's clock would give 7,290.
  const serverNow = Date.now() + 2 * 3_600_000;
  return {
    status,
    expiresAt: new Date(serverNow + validMs).toISOString(),
    serverTime: new Date(serverNow).toISOString(),
  };
}

/**
 * Takes the answers in the order of the requests. Each one is a function, so that `aCode` reads
 * the clock when the request is answered and not when the test is set up; 'lost' is a request that
 * gets no answer.
 */
async function watchCode(...answers: ('lost' | (() => OtpAvailabilityState))[]) {
  const server = scriptServer({
    [STATUS]: answers.map((answer) => (answer === 'lost' ? answer : () => ({ data: answer() }))),
  });
  const { result } = await renderHook(() => useOtpAvailability('0901234567', 'rider', 'reset', useNavigation()), {
    wrapper: OnScreen,
  });
  // Lets the first request, which the hook sends on mounting, finish before the test reads the
  // state.
  await later(0);
  return { server, code: () => result.current };
}

test('a code counts down by the phone’s own clock, and the server is asked again when the code expires', async () => {
  const { server, code } = await watchCode(
    () => aCode(90_000),
    () => aCode(0, 'EXPIRED'),
  );
  expect(code().remainingSeconds).toBe(90);
  await seconds(30);
  expect(code().remainingSeconds).toBe(60);
  expect(code().canRequestCodeNow()).toBe(false);
  // The countdown runs on the phone alone; no request is sent until the deadline.
  expect(server.requests).toHaveLength(1);

  await seconds(60);
  expect(code()).toMatchObject({ status: 'EXPIRED', remainingSeconds: 0, canResend: true });
  expect(server.requests).toHaveLength(2);
});

// `aCode(0)` is ACTIVE with a deadline that has already passed. The first answer therefore lapses
// at once and causes a second request. That answer has lapsed too, so `nextSnapshot` keeps it
// EXPIRED, and an EXPIRED state sets no further timer.
test('if the server calls an expired code active, it is asked once more, and then only after a return to the app', async () => {
  const { server, code } = await watchCode(() => aCode(0));
  await seconds(60);
  expect(code().status).toBe('EXPIRED');
  expect(server.requests).toHaveLength(2);

  await appIs('background');
  await appIs('active');
  await seconds(60);
  expect(server.requests).toHaveLength(3);
});

test('a status request without an answer is repeated while the screen is open', async () => {
  const { server, code } = await watchCode('lost', 'lost', () => ({ ...aCode(0, 'UNAVAILABLE'), expiresAt: null }));
  await appIs('background');
  await later(60_000);
  // Going to the background clears the 10-second timer for the repeat, so a whole minute adds no
  // request.
  expect(server.requests).toHaveLength(1);
  await appIs('active');
  expect(code().status).toBeUndefined();
  await later(10_000);
  expect(code().status).toBe('UNAVAILABLE');
  await later(60_000);
  // An answer ends the repeats, even UNAVAILABLE. Without an expiry the deadline is null, so no
  // countdown asks again either.
  expect(server.requests).toHaveLength(3);
});

test('a repeated status request shows no second network notice, and heeds the wait that the server demands', async () => {
  const skipsNotice = jest.fn();
  const interceptor = apiClient.interceptors.request.use((config) => {
    skipsNotice(config.skipNetworkNotice);
    return config;
  });
  const server = scriptServer({ [STATUS]: ['lost', { status: 429, headers: { 'Retry-After': '120' } }, 'lost'] });
  await renderHook(() => useOtpAvailability('0901234567', 'rider', 'reset', useNavigation()), { wrapper: OnScreen });
  await later(10_000);
  // The wait is the longer of 10 seconds and the 120 that the server demands. After 119 seconds
  // there are still two requests; the third leaves one second later.
  await later(119_000);
  expect(server.requests).toHaveLength(2);
  await later(1_000);
  expect(skipsNotice.mock.calls).toEqual([[false], [true], [true]]);
  apiClient.interceptors.request.eject(interceptor);
});

test('the answer to an older status request does not replace a newer state', async () => {
  const { code } = await watchCode(() => aCode(90_000));
  let answer = (_: object) => {};
  scriptServer({ [STATUS]: () => new Promise((resolve) => (answer = (data) => resolve({ data }))) });
  // The promise is not awaited, because it stays pending until `answer` is called below.
  await act(async () => void code().refresh());
  // Without an argument the state becomes PENDING, and the running query is aborted. Its answer
  // arrives afterwards and is dropped because of the aborted signal.
  await act(async () => code().update());
  await act(async () => answer(aCode(90_000)));
  expect(code()).toMatchObject({ status: 'PENDING', remainingSeconds: 0 });
  expect(code().canRequestCodeNow()).toBe(false);
});

/** A code entry whose verifications end when the test says so. */
async function enterCode(more: Partial<OtpCodeEntryOptions<string>> = {}) {
  const checks: { code: string; accept(): Promise<void>; refuse(error: unknown): Promise<void> }[] = [];
  const verified: string[] = [];
  const errors: (string | null)[] = [];

  const { result } = await renderHook(
    () => {
      const screen = useNavigation();
      return useOtpCodeEntry<string>({
        identity: 'reset:0901234567',
        navigation: screen,
        action: useAuthAction('reset', screen),
        // Each call leaves one item in `checks`, so its length is the number of codes sent for
        // verification.
        verify: (code) =>
          new Promise((resolve, reject) =>
            checks.push({
              code,
              accept: () => act(async () => resolve('proof')),
              refuse: (error) => act(async () => reject(error)),
            }),
          ),
        onVerified: (code) => verified.push(code),
        onError: (message) => errors.push(message),
        canRequestCodeNow: () => true,
        requestCode: async () => true,
        ...more,
      });
    },
    { wrapper: OnScreen },
  );
  return {
    entry: () => result.current,
    type: (text: string) => act(async () => result.current.onChangeCode(text)),
    checks,
    verified,
    errors,
  };
}

test('a complete code is sent once, and cannot be changed while it is being verified', async () => {
  const { entry, type, checks, verified } = await enterCode();
  await type('Mã: 123-456');
  await type('12345');
  expect(entry()).toMatchObject({ code: '123456', disabled: true });
  expect(checks).toHaveLength(1);
  await checks[0]?.accept();
  expect(verified).toEqual(['123456']);
  // The accepted code is still in the entry and equals `submittedCode`, so typing it again sends
  // nothing.
  await type('123456');
  expect(checks).toHaveLength(1);
});

test('a wrong code shows an alert and is removed with it, and the user can try again', async () => {
  const { entry, type, checks } = await enterCode();
  await type('123456');
  await checks[0]?.refuse(expiredOtpError());
  await later(500);
  expect(shownAlert()?.title).toBe(OTP_INVALID_MESSAGE);
  expect(entry().disabled).toBe(true);
  await act(async () => pressAlert('OK'));
  expect(entry()).toMatchObject({ code: '', disabled: false });
  // The same digits are sent again, because emptying the entry also forgot the submitted code.
  await type('123456');
  expect(checks).toHaveLength(2);
});

test('a code that is verified after the user has left opens nothing', async () => {
  const { entry, type, checks, verified } = await enterCode();
  await type('123456');
  await leaveScreen();
  await returnToScreen();
  // The verification belongs to the visit that ended on leaving. Coming back starts a new visit
  // with an empty entry, which the late result must not touch.
  await checks[0]?.accept();
  expect(verified).toEqual([]);
  expect(entry()).toMatchObject({ code: '', disabled: false });
});

// The last column is the number of verifications. From inactive straight to active, the waiting
// code is sent; passing through the background begins a new entry, which cancels the wait and
// drops the code.
test.each([
  ['the sheet closes', ['active'], 1],
  ['the user opens another app first', ['background', 'active'], 0],
] as const)('a code filled in from a system sheet: %s', async (_, states, sent) => {
  const { type, checks } = await enterCode({ deferVerificationWhileInactive: true });
  await appIs('inactive');
  await type('123456');
  expect(checks).toHaveLength(0);
  for (const state of states) await appIs(state);
  expect(checks).toHaveLength(sent);
});

test('another code is requested only if the first one is no longer valid', async () => {
  let isStillGood = true;
  const requestCode = jest.fn(async () => true);
  const { entry, type } = await enterCode({ canRequestCodeNow: () => !isStillGood, requestCode });
  await type('123');
  await act(async () => void entry().resetCode());
  // A code that is still valid keeps the digits typed so far; only a newly sent one empties the
  // entry.
  expect(entry().code).toBe('123');
  expect(requestCode).not.toHaveBeenCalled();

  isStillGood = false;
  await act(async () => void entry().resetCode());
  expect(entry().code).toBe('');
  expect(requestCode).toHaveBeenCalledTimes(1);
});

test.each([
  ['gets the cursor once the screen has stopped moving', false],
  ['leaves it in another field that the user has chosen first', true],
])('the first field of a new PIN %s', async (_, hasChosenOther) => {
  const [pin, confirmation] = [{ focus: jest.fn() }, {}] as unknown as ComponentRef<typeof TextInput>[];
  const input = { current: pin };
  let focused: typeof pin | undefined;
  jest.spyOn(TextInput.State, 'currentlyFocusedInput').mockImplementation(() => focused);
  await renderHook(
    () => {
      // Must stay ahead of the effect below. Effects run in order, so the hook notes that no field
      // is focused before `confirmation` becomes the focused one, and sees the difference when it
      // is about to focus.
      useCodeInputFocus(input, { digits: '', disabled: false, autoFocus: true, refocusOnClear: false });
      useEffect(() => {
        if (hasChosenOther) focused = confirmation;
      }, []);
    },
    { wrapper: OnScreen },
  );
  await later(0);
  expect(pin.focus).toHaveBeenCalledTimes(hasChosenOther ? 0 : 1);
});

// In the second row the two known digits are cut off first, which leaves 654321; the first six
// digits of the whole text would be 126543. In the last row 14:05 is no run of six digits and is
// passed over, where plain digit picking would give 140565.
test.each([
  ['a digit more', '12', '123', '123'],
  ['a complete code after two typed digits', '12', '12654321', '654321'],
  ['a code with its message', '12', '12Ma xac thuc 654 321 co hieu luc trong 5 phut', '654321'],
  ['a message that begins with the time', '', '[14:05] Ma xac thuc 654321', '654321'],
])('a code field is given %s', async (_, before, text, expected) => {
  const onChangeText = jest.fn();
  await render(<PinCodeInput value={before} onChangeText={onChangeText} />, { wrapper: OnScreen });
  await fireEvent.changeText(screen.getByLabelText('Mã 6 số'), text);
  expect(onChangeText).toHaveBeenCalledWith(expected);
});
