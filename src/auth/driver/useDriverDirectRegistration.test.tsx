/*
 * Runs the direct registration hook against a scripted server and a simulated device. The tests
 * follow one application through unknown outcomes, refusals, success and closed registration, and
 * check what stays behind: the stored attempt, the noted referral code, the phone proof and the
 * pending invite. Each test opens the hook through a helper that turns outcomes into strings, and
 * the device, session and clock are set up anew before each one.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { useAuthStore } from '@/core/session/authStore';
import { keepRegistrationPhoneProof, readRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import type { DriverApplication } from '@/core/signIn/registrationRequests';
import { appInfo } from '@/platform/appInfo';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { PENDING_INVITE_KEY } from '@/wallet/invite/inviteCodes';
import { readRegistrationReferralSubmission, savePendingReferral } from '@/wallet/invite/pendingReferral';
import { useDriverDirectRegistration } from './useDriverDirectRegistration';

const PHONE = '0912345678';
const CAPABILITIES = 'GET /auth/driver/onboarding-capabilities';
const REGISTER = 'POST /auth/driver/register-basic';
const OPEN = { version: 2, directRegistrationEnabled: true, basicRegistrationEnabled: true };
const SESSION = { data: { token: 'token', profile: { id: 'binh', role: 'driver', phone: PHONE } } };
const CLOSED = 'Đăng ký tài xế đang được cập nhật. Vui lòng thử lại sau.';

const anApplication = (change: Partial<DriverApplication> = {}) =>
  ({ phone: PHONE, email: 'binh@gmail.com', referralCode: 'AN123', ...change }) as DriverApplication;

const signal = () => new AbortController().signal;

async function open() {
  const { result } = await renderHook(() => useDriverDirectRegistration(PHONE));
  // Resolves to text in both cases: a resolved true becomes 'true', a rejection becomes its
  // message. A refused application therefore does not end the test, and the state after it can be
  // checked.
  const settle = (run: () => Promise<unknown>) => act(() => run().then(String, (error) => error.message));
  return {
    // A function, because result.current is replaced on each render and a copied value would go
    // stale.
    isPending: () => result.current.pendingAttempt,
    submit: (change?: Partial<DriverApplication>) =>
      settle(() => result.current.submitBasicApplication(anApplication(change), signal())),
    resume: () => settle(() => result.current.resumeIfAvailable(signal())),
  };
}

beforeEach(() => {
  jest.useFakeTimers({ advanceTimers: true }); // the time limits of requests end with the test
  testDevice.reset();
  appInfo.applicationId = 'com.kivra.driver';
  useAuthStore.setState({ token: null, profile: null, loading: false });
});

afterEach(() => void jest.useRealTimers());

test('after an unknown outcome the first application is sent again with its key, also after a restart', async () => {
  // The three answers are used in order. Neither 503 nor 429 is a final refusal, so the attempt
  // stays stored until the session arrives.
  const server = scriptServer({
    [CAPABILITIES]: { data: OPEN },
    [REGISTER]: [{ status: 503 }, { status: 429 }, SESSION],
  });
  const first = await open();
  await first.submit();
  expect(first.isPending()).toBe(true);
  // The changed email must not reach the server, because the stored application for this number
  // takes precedence.
  await first.submit({ email: 'other@gmail.com' });

  // A new hook starts with no pending number of its own. It learns of the attempt from an
  // asynchronous read of the storage, hence the wait.
  const restarted = await open();
  await waitFor(() => expect(restarted.isPending()).toBe(true));
  expect(await restarted.resume()).toBe('true');
  expect(useAuthStore.getState().token).toBe('token');
  expect(restarted.isPending()).toBe(false);
  const sent = server.requests.filter(({ call }) => call === REGISTER).map(({ body }) => JSON.stringify(body));
  expect(sent).toHaveLength(3);
  // Identical JSON for all three requests leaves one entry in the set.
  expect(new Set(sent).size).toBe(1);
  useAuthStore.setState({ token: null, profile: null });
  // Success has cleared the attempt, so there is nothing left to resume.
  expect(await restarted.resume()).toBe('false');
});

// The age refusal is kept despite its 422, and 403 is not a final status. The 404 is final only
// because its code names a referral problem. Of the two 409 conflicts with a code, only the one
// about the email drops the noted referral code, since after the other one the account may exist.
// Only the refusal of the phone verification removes the proof.
test.each([
  // refusal                                                   kept   code     proof
  [{ status: 422, data: {} }, false, false, true],
  [{ status: 409, data: { code: 'EMAIL_ALREADY_REGISTERED' } }, false, false, true],
  [{ status: 409, data: { code: 'REGISTRATION_PHONE_ACCOUNT_EXISTS' } }, false, true, true],
  [{ status: 400, data: { code: 'REGISTRATION_PHONE_VERIFICATION_REQUIRED' } }, false, false, false],
  [{ status: 422, data: { code: 'DRIVER_REGISTRATION_AGE_OUT_OF_RANGE' } }, true, true, true],
  [{ status: 403, data: {} }, true, true, true],
  [{ status: 404, data: { code: 'REFERRAL_CODE_INVALID' } }, false, false, true],
])('refused with %j: application kept %s, referral code %s, proof %s', async (refusal, kept, code, proof) => {
  scriptServer({ [CAPABILITIES]: { data: OPEN }, [REGISTER]: refusal });
  // The proof has to exist beforehand, or the last column could not tell a removed proof from one
  // that was never there.
  keepRegistrationPhoneProof('driver', PHONE, 'proof', 60_000);
  const registration = await open();
  await registration.submit();
  expect(registration.isPending()).toBe(kept);
  expect(Boolean(await readRegistrationReferralSubmission(PHONE))).toBe(code);
  expect(Boolean(readRegistrationPhoneProof('driver', PHONE))).toBe(proof);
});

test('after a lost answer a newer invite stays, until a new application is sent without its code', async () => {
  const server = scriptServer({ [CAPABILITIES]: { data: OPEN }, [REGISTER]: { status: 503 } });
  const registration = await open();
  const withoutCode = { referralCode: '' };
  await registration.submit(withoutCode);
  // Makes the invite newer than the stored attempt, whose creation time is passed on when its
  // referral code is noted.
  await act(() => jest.advanceTimersByTimeAsync(1_000));
  await savePendingReferral('AB12', Date.now());
  // A 409 is final, so the attempt is forgotten and the next submit creates a new one.
  server.answer(REGISTER, { status: 409, data: { code: 'DRIVER_ONBOARDING_CHANGED' } });
  await registration.resume();
  expect(await storage.get(PENDING_INVITE_KEY)).toBe('AB12');

  // Now the new attempt is later than the invite, so its empty code counts as the driver's latest
  // choice.
  await act(() => jest.advanceTimersByTimeAsync(1_000));
  await registration.submit(withoutCode); // the form showed the code, and the driver has removed it
  expect(await storage.get(PENDING_INVITE_KEY)).toBeNull();
});

test('the storage of the invite codes hangs: the driver can register all the same', async () => {
  scriptServer({ [CAPABILITIES]: { data: OPEN }, [REGISTER]: SESSION });
  const registration = await open();
  testDevice.set('storageReads', 'hang');
  // The clock has to advance while submit is waiting, so that the hanging reads run into their
  // time limits.
  await Promise.all([registration.submit(), jest.advanceTimersByTimeAsync(3_500)]);
  expect(useAuthStore.getState().token).toBe('token');
});

test('registration is closed: nothing is kept or sent', async () => {
  const server = scriptServer({ [REGISTER]: SESSION });
  const registration = await open();
  // Each answer fails a different check of the gate. A refusal is not remembered, so every submit
  // asks the server again.
  for (const answer of [
    { status: 404 },
    { data: { ...OPEN, version: 3 } },
    { data: { ...OPEN, directRegistrationEnabled: false } },
    { data: { ...OPEN, basicRegistrationEnabled: false } },
  ]) {
    server.answer(CAPABILITIES, answer);
    expect(await registration.submit()).toBe(CLOSED);
  }
  // The gate is checked before the application is stored, so there is no attempt to resume.
  expect(await registration.resume()).toBe('false');
  expect(server.calls()).not.toContain(REGISTER);
});
