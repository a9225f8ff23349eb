/*
 * Runs sign-in and registration against a scripted server and a simulated phone, under a fake
 * clock that moves only when a test moves it. A test starts the app with the answers for each
 * route, and only then imports the services it calls. A second start plays a restart of the app:
 * what counts afterwards is what the phone has stored and what the server still knows. The tests
 * compare what the caller gets, which requests the server saw and in what order, and what stays on
 * the phone.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import type { scriptServer } from '../api/scriptedServer';
import { startApp } from '../session/startApp';
import type { DriverApplication } from './registrationRequests';

/**
 * Months count from 0 in `Date.UTC`, so the 0 means January. Every test begins at this instant.
 */
const NOW = Date.UTC(2026, 0, 31);
const PHONE = '0901234567';
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
/**
 * Its controller is not kept, so nothing can abort this signal and the tests can share it.
 */
const notAborted = new AbortController().signal;

/**
 * Counts from NOW and not from the moving clock: `at(MINUTE)` is the same text before and after a
 * call of `later`.
 */
const at = (ms: number) => new Date(NOW + ms).toISOString();
/**
 * The async variant lets promise callbacks run between timers, so a request that starts a new
 * timer after an await still gets on. `later(0)` merely lets work that is already due finish.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
/**
 * Keeps the last part of each path, in order of arrival: "POST /auth/registration-phone/recover"
 * becomes "recover".
 */
const pathsOf = (server: ReturnType<typeof scriptServer>) => server.calls().map((call) => call.split('/').at(-1));

/**
 * A code that is valid for five minutes, with 60 seconds until the next one. Its server time stays
 * at NOW, however late the answer is given.
 */
const code = (challenge: string) => ({
  data: { challenge, expiresAt: at(5 * MINUTE), serverTime: at(0), retryAfterSec: 60, delivery: 'SMS' },
});
const PHONE_CODE = 'POST /auth/registration-phone';

// Sets the clock back to NOW, since some tests leave it a day later or earlier.
beforeEach(() => {
  jest.useFakeTimers({ now: NOW });
  testDevice.reset();
});

afterEach(() => {
  jest.useRealTimers();
});

test('a driver signs in with the lasting id of the phone, a rider without one', async () => {
  const session = (role: string) => ({ data: { token: 't', profile: { id: '1', role, phone: PHONE } } });
  const signInOnce = async () => {
    // A list gives one answer per request, in order: the first login gets the driver's session,
    // the second the rider's. The single answer for the check serves both checks.
    const { server } = await startApp({
      'POST /auth/phone/check': { data: { exists: true } },
      'POST /auth/login': [session('driver'), session('rider')],
    });
    const { authService } = await import('./authService');
    await authService.checkPhone(PHONE, 'driver');
    await authService.checkPhone(PHONE, 'driver', undefined, 'login');
    await authService.login(PHONE, '012345', 'driver');
    await authService.login(PHONE, '012345', 'rider');
    return server.requests.map(({ body }) => body as { deviceId?: string; intent?: string });
  };
  // The requests are in the order of the four calls above, which is what gives these names their
  // meaning.
  const [registration, login, driver, rider] = await signInOnce();
  // Without an intent the check is one for a registration, and it carries neither intent nor
  // device id.
  expect(registration).toEqual({ phone: PHONE, role: 'driver' });
  expect(login).toEqual({ phone: PHONE, role: 'driver', intent: 'login', deviceId: driver.deviceId });
  expect(rider).toEqual({ phone: PHONE, password: '012345', role: 'rider' });
  // The second run starts the app anew. Index 2 is again the driver's login, and its id must be
  // the one from before the restart.
  expect((await signInOnce())[2].deviceId).toBe(driver.deviceId);
});

/** Answers with status 200 that are not from our server, but from a proxy or a Wi-Fi that wants a login. */
const ODD_ANSWERS = ['', '<html>Wi-Fi</html>', null, {}];

test('an answer that is not from our server counts as a failure', async () => {
  const { server } = await startApp();
  const { authService } = await import('./authService');
  // Each odd answer goes to all three checks. None may read it as "no account" or "no code", since
  // the user would then be led to a wrong next step.
  for (const data of ODD_ANSWERS) {
    server.answer('POST /auth/phone/check', { data });
    await expect(authService.checkPhone(PHONE, 'rider')).rejects.toThrow('does not say');
    server.answer('POST /auth/registration-email/check', { data });
    await expect(authService.checkRegistrationEmail('rider', PHONE, 'a@gmail.com')).rejects.toThrow('does not say');
    server.answer('POST /auth/otp/status', { data });
    await expect(authService.otpStatus(PHONE, 'driver', 'register')).rejects.toThrow('does not say');
  }
});

test('an unreadable device id stops a driver from signing in, never from signing out', async () => {
  testDevice.set('secureStorageReads', 'fail');
  const { server } = await startApp({ 'POST /auth/logout': {} });
  const { authService } = await import('./authService');
  const text = 'Chưa đọc hoặc lưu được thông tin thiết bị. Vui lòng thử lại.';
  await expect(authService.login(PHONE, '123456', 'driver')).rejects.toThrow(text);
  // With reading possible again, the next login finds no id and has to store a new one. This time
  // the writing fails, and the user sees the same text.
  testDevice.set('secureStorageReads', undefined);
  testDevice.set('secureStorageWrites', 'fail');
  await expect(authService.login(PHONE, '123456', 'driver')).rejects.toThrow(text);
  const { setApiAuthToken } = await import('../api/apiToken');
  // Both logins failed, so the token for the logout is set by hand.
  setApiAuthToken('token');
  await authService.logout('driver');
  // The logout is the only request in the list: neither login reached the server. It goes out
  // without a body even though secure storage still refuses writes.
  expect(server.requests).toMatchObject([{ call: 'POST /auth/logout', body: undefined }]);
});

// The columns are the case, the answers to saving the PIN, what the server says afterwards about
// having a PIN (null means that this answer is lost too), and the expected error (null means
// success). A lost answer or a 409 is settled by that second question; a 400 fails although the
// server has a PIN.
test.each([
  ['saved', [{ data: { ok: true } }], true, null],
  ['saved, the answer lost', ['lost'], true, null],
  ['saved by an earlier attempt', [{ status: 409 }], true, null],
  ['not saved, the answer lost', ['lost'], false, 'Network Error'],
  ['in doubt', [{ status: 409 }], null, 'Chưa kiểm tra được mật khẩu. Vui lòng thử lại.'],
  ['refused', [{ status: 400 }], true, 'Status 400'],
] as const)('a first PIN that is %s', async (_, answers, hasPin, failure) => {
  await startApp({
    'POST /auth/rider/pin': [...answers],
    'GET /auth/rider/pin': hasPin === null ? 'lost' : { data: { hasPin } },
  });
  const { authService } = await import('./authService');
  const { setApiAuthToken } = await import('../api/apiToken');
  setApiAuthToken('token');
  // The promise is handed to one of the two branches at once, so a rejection always has a handler.
  const saving = authService.createInitialRiderPin('123456');
  if (failure) await expect(saving).rejects.toThrow(failure);
  else await saving;
});

test('a code check is sent again after trouble of the server, not after a refusal', async () => {
  const profile = { id: '1', role: 'rider', phone: PHONE };
  const { server } = await startApp({
    'POST /auth/login-otp/verify': [
      { status: 503 },
      { data: { token: 't', profile } },
      { status: 400 },
      { data: { token: 't', profile: { ...profile, phone: '0907654321' } } },
    ],
  });
  const { loginOtpService } = await import('./loginOtpService');
  const verify = () => loginOtpService.verify('rider', PHONE, 'c1', '123456', notAborted);
  // The 503 uses up the first scripted answer and the repeat gets the session, hence two requests
  // for one call.
  expect(await verify()).toEqual({ token: 't', profile });
  expect(server.requests).toHaveLength(2);
  await expect(verify()).rejects.toThrow('Status 400');
  // Only one more request: a 400 is the server's decision, and sending the same code again would
  // not change it.
  expect(server.requests).toHaveLength(3);
  // The fourth answer is a session for another number than the one asked for, so it is refused
  // although its status is a success.
  await expect(verify()).rejects.toThrow('Chưa đăng nhập được. Vui lòng thử lại.');

  server.answer('POST /auth/login-otp/verify', 'lost');
  const { actionConnectionMessage } = await import('../network/actionFailures');
  // Turns the rejection into a value, because the error itself goes into the function under test.
  const failure = await verify().catch((error) => error);
  expect(actionConnectionMessage(failure)).toMatch('Vui lòng kiểm tra mạng rồi thử lại.'); // nothing to check first
});

test('if the answer with a registration code is lost, the server gives it again, even after a restart', async () => {
  // Both starts use the same script: the request for a code gets no answer, but the server can
  // give out the code it made.
  const script = { [`${PHONE_CODE}/request`]: 'lost' as const, [`${PHONE_CODE}/recover`]: code('c1') };
  const first = await startApp(script);
  const lost = await import('./registrationPhoneService');
  expect(await lost.registrationPhoneService.request('rider', PHONE, notAborted)).toMatchObject({ challenge: 'c1' });
  expect(pathsOf(first.server)).toEqual(['request', 'recover']);

  // One minute later the next code could be requested, while the first is valid for four more
  // minutes.
  await later(MINUTE);
  const second = await startApp(script);
  const { registrationPhoneService } = await import('./registrationPhoneService');
  // Tried as a plain request and as a restarted one. Neither may lead to a new code while the
  // server still has an open one.
  for (const restart of [false, true]) {
    const answer = await registrationPhoneService.request('rider', PHONE, notAborted, restart);
    expect(answer).toMatchObject({ challenge: 'c1' });
  }
  // No "request" after the restart, so the user gets no second message.
  expect(pathsOf(second.server)).toEqual(['recover', 'recover']);
});

test('if the user leaves and returns during a request for a registration code, they get that code', async () => {
  const { server } = await startApp({
    [`${PHONE_CODE}/request`]: { ...code('c1'), afterMs: 3_000 },
    // Plays a server that has the code only once the first request is finished: 204 until three
    // seconds after its arrival, then c1. The function runs when a request comes in, so `server`
    // is already assigned by then.
    [`${PHONE_CODE}/recover`]: () =>
      server.requests[0].at + 3_000 <= Date.now() ? code('c1') : { status: 204, data: '' },
  });
  const { registrationPhoneService } = await import('./registrationPhoneService');
  const visit = new AbortController();
  // Not awaited, because the user leaves while it is running.
  void registrationPhoneService.request('rider', PHONE, visit.signal, true);
  await later(1_000);
  visit.abort();
  const answer = registrationPhoneService.request('rider', PHONE, notAborted, true);
  // One second before leaving and two after make the three seconds the first request takes.
  await later(2_000);
  expect(await answer).toMatchObject({ challenge: 'c1' });
  // A single "recover" that brought c1 shows that the second visit waited for the first request to
  // end. Had it asked at once, it would have got a 204.
  expect(pathsOf(server)).toEqual(['request', 'recover']);
});

test('a registration code is requested again if the earlier request hangs', async () => {
  const { server } = await startApp({
    [`${PHONE_CODE}/request`]: ['silent', code('c2')],
    [`${PHONE_CODE}/recover`]: { status: 204, data: '' },
  });
  const { registrationPhoneService } = await import('./registrationPhoneService');
  const visit = new AbortController();
  // What becomes of the abandoned request does not matter here, but its rejection must not go
  // unhandled.
  void registrationPhoneService.request('rider', PHONE, visit.signal, true).catch(() => {});
  await later(1_000);
  visit.abort();
  const answer = registrationPhoneService.request('rider', PHONE, notAborted, true);
  // The first request never gets an answer, so the second visit may wait for it only for a limited
  // time. Three seconds must be enough to give up waiting, ask for an open code, get a 204 and
  // request a new one.
  await later(3_000);
  expect(await answer).toMatchObject({ challenge: 'c2' });
  expect(pathsOf(server)).toEqual(['request', 'recover', 'request']);
});

test('if the user leaves during a request for a code for a new PIN, no second code is requested', async () => {
  const { server } = await startApp({
    'POST /auth/otp/request': { data: { sent: true }, afterMs: 3_000 },
    'POST /auth/otp/status': () => ({
      data: { status: server.requests[0].at + 3_000 <= Date.now() ? 'ACTIVE' : 'UNAVAILABLE' },
    }),
  });
  const { authService } = await import('./authService');
  const { useAuthStore } = await import('../session/authStore');
  const visit = new AbortController();
  // Goes through the store, which must treat leaving as no failure: the result is null, and
  // neither a loading state nor an error remains.
  const left = useAuthStore.getState().requestOtp(PHONE, 'reset', 'rider', visit.signal);
  await later(1_000);
  visit.abort();
  expect(await left).toBeNull();
  expect(useAuthStore.getState()).toMatchObject({ loading: false, error: null });

  // Both calls start one second into the running request and are awaited only after the clock has
  // moved; awaiting them here would block the test.
  const state = authService.otpStatus(PHONE, 'rider', 'reset');
  const answer = authService.requestOtp(PHONE, 'reset', 'rider');
  await later(2_000);
  expect(await answer).toEqual({ sent: true });
  // The server says ACTIVE only from the third second on, so the status question was held back
  // until the request had ended.
  expect(await state).toEqual({ status: 'ACTIVE' });
  // One "request" for two calls of `requestOtp`: the second call took over the answer of the
  // first.
  expect(pathsOf(server)).toEqual(['request', 'status']);
});

test('a restarted request without an open code at the server asks for a new one', async () => {
  const script = { [`${PHONE_CODE}/request`]: code('c2'), [`${PHONE_CODE}/recover`]: { status: 204, data: '' } };
  await startApp(script);
  // Gets a code in the first run, so that the second run has something to restart.
  await (await import('./registrationPhoneService')).registrationPhoneService.request('rider', PHONE, notAborted);
  const { server } = await startApp(script);
  const { registrationPhoneService } = await import('./registrationPhoneService');
  const answer = await registrationPhoneService.request('rider', PHONE, notAborted, true);
  expect(answer).toMatchObject({ challenge: 'c2' });
  // The last request names only role and number, with no trace of the former code.
  expect(server.requests.at(-1)?.body).toEqual({ role: 'rider', phone: PHONE });
});

test('a remembered registration code counts only while the server accepts it', async () => {
  // Its expiry is at four minutes, where the code itself said five, so the test can tell which of
  // the two answers the times come from.
  const status = (state: string) => ({ data: { status: state, expiresAt: at(4 * MINUTE), serverTime: at(MINUTE) } });
  const { server } = await startApp({
    [`${PHONE_CODE}/request`]: code('c1'),
    [`${PHONE_CODE}/status`]: [status('ACTIVE'), status('UNAVAILABLE')],
  });
  const { registrationPhoneService } = await import('./registrationPhoneService');
  const request = () => registrationPhoneService.request('rider', PHONE, notAborted);
  await request();
  // The challenge is the remembered one, but the times are those of the status answer.
  expect(await request()).toMatchObject({ challenge: 'c1', serverTime: at(MINUTE), expiresAt: at(4 * MINUTE) });
  // When the server no longer accepts the code, the caller gets an error and not silently a new
  // code; the paths below show no second "request".
  await expect(request()).rejects.toMatchObject({ code: 'OTP_INVALID_OR_EXPIRED' });
  expect(pathsOf(server)).toEqual(['request', 'status', 'status']);
});

test('a code whose text message failed is replaced only if the server has given it up', async () => {
  const status = (state: string) => ({ data: { status: state, expiresAt: at(0), serverTime: at(0) } });
  await startApp({
    [`${PHONE_CODE}/request`]: 'lost',
    [`${PHONE_CODE}/recover`]: code('c2'),
    [`${PHONE_CODE}/status`]: [status('ACTIVE'), status('UNAVAILABLE')],
  });
  const { registrationPhoneService } = await import('./registrationPhoneService');
  // The last argument is the code whose message failed and which is to be replaced.
  const replace = () => registrationPhoneService.request('rider', PHONE, notAborted, true, 'c1');
  // The first status is ACTIVE, so the lost request remains a failure. With UNAVAILABLE in the
  // second attempt, the recovered c2 takes the place of c1.
  await expect(replace()).rejects.toThrow('Network Error');
  expect(await replace()).toMatchObject({ challenge: 'c2' });
});

test('a verified number has a proof for its registration, until the proof expires', async () => {
  const proof = (validMs: number) => ({
    data: { role: 'rider', phone: PHONE, proof: 'proof', serverTime: at(0), expiresAt: at(validMs) },
  });
  // A wait for a PIN reset of another number. It is stored before the app starts, so the app finds
  // it as left over from earlier use.
  const cooldowns = JSON.stringify([['reset:rider:0907654321', NOW + MINUTE]]);
  await storage.set('@zuvo:otp-request-cooldowns:v1', cooldowns);
  // The first proof claims to be valid for two days and is refused, the second for one day and is
  // accepted.
  await startApp({ [`${PHONE_CODE}/verify`]: [proof(2 * DAY), proof(DAY)] });
  const { registrationPhoneService } = await import('./registrationPhoneService');
  const { readRegistrationPhoneProof } = await import('./registrationPhoneProofs');
  const pending = await import('./pendingRegistrationOtp');
  const record = { role: 'rider' as const, phone: PHONE, challenge: 'c1', expiresAt: NOW, retryAt: NOW };
  await pending.savePendingRegistrationOtp(record);

  const verify = () => registrationPhoneService.verify('rider', PHONE, 'c1', '123456', notAborted);
  await expect(verify()).rejects.toThrow('Vui lòng xác minh lại SĐT.');
  // A refused proof leaves the pending code in place, so the user can try again.
  expect(pending.currentPendingRegistrationOtp('rider', PHONE)).not.toBeNull();
  await verify();
  expect(pending.currentPendingRegistrationOtp('rider', PHONE)).toBeNull();
  expect(await storage.get('@zuvo:otp-request-cooldowns:v1')).toBe(cooldowns); // the waits of other codes stay
  // The proof holds for the role it was made for, even though the number is the same.
  expect(readRegistrationPhoneProof('driver', PHONE)).toBeUndefined();
  expect(readRegistrationPhoneProof('rider', PHONE)).toBe('proof');
  // Exactly at its expiry the proof no longer counts.
  jest.setSystemTime(NOW + DAY);
  expect(readRegistrationPhoneProof('rider', PHONE)).toBeUndefined();
});

test('a pending registration code survives a restart', async () => {
  const record = { role: 'driver' as const, phone: PHONE, challenge: 'c1', expiresAt: NOW, retryAt: NOW };
  await startApp();
  const first = await import('./pendingRegistrationOtp');
  await first.savePendingRegistrationOtp(record);
  // There is one record on the phone: c2 takes the place of c1.
  await first.savePendingRegistrationOtp({ ...record, challenge: 'c2' });

  await startApp();
  const { loadPendingRegistrationOtp, clearPendingRegistrationOtp } = await import('./pendingRegistrationOtp');
  // Clearing names the code it means. Otherwise an answer to c1 would wipe c2.
  await clearPendingRegistrationOtp('c1'); // a late answer for the former code
  expect(await loadPendingRegistrationOtp()).toEqual({ ...record, challenge: 'c2' });

  jest.setSystemTime(NOW - DAY); // the phone's clock was a day ahead
  await startApp();
  const afterCorrection = await (await import('./pendingRegistrationOtp')).loadPendingRegistrationOtp();
  // Under the corrected clock the stored times would lie a whole day ahead and make the user wait
  // that long. They are brought down to the present.
  expect(afterCorrection).toMatchObject({ expiresAt: NOW - DAY, retryAt: NOW - DAY });

  // A record that is whole except for an impossible number reads as none, without an error.
  await secureStorage.set('@zuvo:registration-phone-pending:v1', JSON.stringify({ ...record, phone: '1' }));
  await startApp();
  expect(await (await import('./pendingRegistrationOtp')).loadPendingRegistrationOtp()).toBeNull();
});

test('a PIN reset goes on after a restart, and expires with its code', async () => {
  await startApp();
  const first = await import('./pendingPasswordReset');
  first.rememberPasswordReset('rider', PHONE, { status: 'ACTIVE', serverTime: at(0), expiresAt: at(MINUTE) });
  // Without an availability, the call must keep the one that is already known.
  first.rememberPasswordReset('rider', PHONE); // the user opens the reset again
  // Remembering is not awaited by the caller, so the write needs a turn to finish before the
  // restart.
  await later(0);

  await startApp();
  const {
    loadPendingPasswordReset,
    currentPendingPasswordReset,
    passwordResetAvailability,
    clearPendingPasswordReset,
  } = await import('./pendingPasswordReset');
  // Reads the stored reset into memory; the lookups below are synchronous and rely on it.
  await loadPendingPasswordReset();
  const availability = () => {
    const reset = currentPendingPasswordReset('rider', PHONE);
    return reset && passwordResetAvailability(reset);
  };
  expect(availability()).toEqual({ status: 'ACTIVE', serverTime: at(0), expiresAt: at(MINUTE) });
  jest.setSystemTime(NOW + MINUTE);
  // From the very moment of expiry the reset is EXPIRED, but it is still remembered until it is
  // cleared.
  expect(availability()).toMatchObject({ status: 'EXPIRED' });
  clearPendingPasswordReset('driver', PHONE);
  expect(availability()).not.toBeNull();
  clearPendingPasswordReset('rider', PHONE);
  // Clearing also writes in the background, so storage is looked at only after this turn.
  await later(0);
  expect(await storage.get('@zuvo:password-reset-pending:v1')).toBeNull();
});

test('a damaged device id is replaced for good', async () => {
  await secureStorage.set('zuvo.driver.login.device', 'damaged');
  // Each call is a new start of the app, so an id that was only held in memory would differ the
  // second time.
  const deviceId = async () => {
    await startApp();
    return (await import('./driverLoginDevice')).driverLoginDevice();
  };
  const id = await deviceId();
  // 32 hexadecimal digits and four hyphens make 36 characters.
  expect(id).toMatch(/^[0-9a-f-]{36}$/);
  expect(await deviceId()).toBe(id);
});

test('an unanswered driver registration keeps its key for a day, over restarts', async () => {
  const application = { phone: PHONE, email: 'first@example.com' } as DriverApplication;
  const open = async () => {
    await startApp();
    return import('./driverRegistrationAttempt');
  };
  const first = await (await open()).saveDriverRegistrationAttempt(application, 'basic');
  const again = await open();
  const corrected = { ...application, email: 'second@example.com' };
  // Within the day, saving again gives back the first attempt with its key and the old email. The
  // server may have received that one, and a new key would make it a second registration.
  expect(await again.saveDriverRegistrationAttempt(corrected, 'basic')).toEqual(first);
  expect(await again.readDriverRegistrationAttempt('0907654321')).toBeNull();

  // Clearing works only with the key of the stored attempt.
  await again.clearDriverRegistrationAttempt('another key');
  expect(await again.readDriverRegistrationAttempt(PHONE)).toEqual(first);
  jest.setSystemTime(NOW - 10 * MINUTE); // the clock was ahead and is put right
  // The attempt now seems to come from ten minutes in the future, and is kept all the same.
  expect(await (await open()).readDriverRegistrationAttempt(PHONE)).toEqual(first);
  jest.setSystemTime(NOW + DAY);
  expect(await again.readDriverRegistrationAttempt(PHONE)).toBeNull();
  // Once the old attempt has run out, the corrected application is taken, under a new key.
  const next = await again.saveDriverRegistrationAttempt(corrected, 'basic');
  expect(next).toMatchObject({ application: corrected });
  expect(next.registrationKey).not.toBe(first.registrationKey);

  testDevice.set('secureStorageReads', 'hang');
  const reading = again.readDriverRegistrationAttempt(PHONE);
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes. Storage that hangs must end in an error within 3.5 seconds.
  const failure = expect(reading).rejects.toThrow('Chưa kiểm tra được đăng ký trên thiết bị. Vui lòng thử lại.');
  await later(3_500);
  await failure;
});

// The list holds the numbers that have an account. The new number is taken only when it has one
// and the old number has none; if both or neither have one, the old number stays.
test.each([
  ['the change was made', ['0912345678'], '0912345678'],
  ['the change was not made, and a stranger has the other number', [PHONE, '0912345678'], PHONE],
  ['nobody has either number', [], PHONE],
])('the number for a sign-in after an unconfirmed change of the number: %s', async (_, accounts, present) => {
  await startApp({
    'POST /auth/phone/check': ({ body }) => ({
      data: { exists: accounts.includes((body as { phone: string }).phone) },
    }),
  });
  const { notePhoneMove } = await import('../session/rememberedPhones');
  const { currentSignInPhone } = await import('./currentSignInPhone');
  await notePhoneMove('rider', { accountId: 'an', requestId: 'r1', from: PHONE, to: '0912345678', sentAt: NOW });
  expect(await currentSignInPhone('rider', PHONE)).toBe(present);
});
