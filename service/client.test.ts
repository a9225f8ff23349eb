// The apps' own requests against this service: each must understand the other.
import { driverApplication, serviceForTests } from './testClient.ts';

const DRIVER = '0907654321';
const CODE = '123456';
/**
 * The controller itself is not kept, so nothing can abort this signal. It merely fills the
 * parameter of calls that take one.
 */
const { signal } = new AbortController();

const service = serviceForTests();

/** The session and sign-in of a fresh app. */
async function startCore() {
  // The app's modules are imported inside this function, after startApp. An import at the top of
  // the file would load them before it has run.
  await service.startApp();
  const { useAuthStore } = await import('@/core/session/authStore');
  const { authService } = await import('@/core/signIn/authService');
  const { loginOtpService } = await import('@/core/signIn/loginOtpService');
  const { registrationPhoneService } = await import('@/core/signIn/registrationPhoneService');
  // `auth` is the getter itself and not its result, so each `app.auth()` reads the store as it is
  // then. A state kept from before a sign-in would still show the old profile and token.
  return { auth: useAuthStore.getState, authService, loginOtpService, registrationPhoneService };
}
type App = Awaited<ReturnType<typeof startCore>>;

/**
 * The challenge from the request ties the code to it in verify. The proof that comes back is what
 * a registration sends along to show that the phone number was confirmed.
 */
async function provePhone({ registrationPhoneService }: App, role: 'rider' | 'driver', phone: string) {
  const { challenge = '' } = await registrationPhoneService.request(role, phone, signal);
  return (await registrationPhoneService.verify(role, phone, challenge, CODE, signal)).proof;
}

test('a rider registers, chooses a PIN, signs out and comes back with it', async () => {
  const app = await startCore();
  const phone = '0912345678';
  // Shows that the number is unknown at the start, so the account found later must come from this
  // registration.
  expect(await app.authService.checkPhone(phone, 'rider', signal, 'login')).toMatchObject({ exists: false });
  const phoneVerificationProof = await provePhone(app, 'rider', phone);
  const application = { phone, applicantName: 'Mai', referralCode: 'VANHUNG6' };
  const revisions = { privacyPolicyVersion: '8', termsVersion: '8' };
  await app.auth().registerRiderDirect({ ...application, ...revisions, phoneVerificationProof }, signal);
  expect(app.auth().profile).toMatchObject({ phone, name: 'Mai', requiresInitialPin: true });

  // Registration leaves the account without a PIN, as requiresInitialPin has just shown. The PIN
  // is set while the session is still open, because the sign-in at the end depends on it.
  await app.authService.createInitialRiderPin('445566', signal);
  await app.auth().signOut();
  // With the token gone, the login below has to succeed by the PIN and cannot lean on the old
  // session.
  expect(app.auth().token).toBeNull();
  expect(await app.authService.checkPhone(phone, 'rider', signal, 'login')).toMatchObject({ hasPassword: true });
  expect(await app.auth().login(phone, '445566', 'rider')).toBe(true);
});

test('a driver registers, and the repeated application finds the same account', async () => {
  const app = await startCore();
  const phone = '0933333333';
  const registration = {
    kind: 'basic',
    registrationKey: '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b001',
    application: {
      ...driverApplication(phone, await provePhone(app, 'driver', phone)),
      vehicleType: 'BIKE',
      bikeVehicleClass: 'ELECTRIC',
      fuelType: 'ELECTRIC',
    },
  } as const;
  // This call goes to authService directly, and its answer is kept by the test alone. The next one
  // sends the same registration with the same registrationKey through the store, whose profile
  // must then carry the id from the first answer. A second account would have another id.
  const first = await app.authService.registerDriverDirect(registration, signal); // as if its answer had been lost
  await app.auth().registerDriverDirect(registration, signal);
  expect(app.auth().profile).toMatchObject({ id: first.profile.id, role: 'driver', driverOnboardingPending: true });
});

test('a driver who must sign in by code is told so, and can do it', async () => {
  const app = await startCore();
  await service.send('PATCH', `/__local/accounts/driver/${DRIVER}`, { signsInByCode: true });
  // The store reports this refusal by returning false and setting loginOtpRequired, not by
  // throwing, so both are checked.
  expect(await app.auth().login(DRIVER, CODE, 'driver')).toBe(false);
  expect(app.auth().loginOtpRequired).toBe(true);

  const { challenge = '' } = await app.loginOtpService.request('driver', DRIVER);
  const session = await app.loginOtpService.verify('driver', DRIVER, challenge, CODE, signal);
  // verify returns a session without signing the app in. The profile is filled once the store has
  // accepted that session.
  await app.auth().acceptOtpSession(session, signal);
  expect(app.auth().profile).toMatchObject({ role: 'driver', phone: DRIVER });
});

test('a forgotten PIN is replaced, and a wrong code is refused', async () => {
  const app = await startCore();
  await app.auth().requestOtp(DRIVER, 'reset', 'driver');
  // The wrong code is tried first on purpose: the right one must still work after a failed
  // attempt.
  await expect(app.authService.verifyPasswordResetOtp(DRIVER, 'driver', '000000')).rejects.toMatchObject({
    response: { data: { code: 'PASSWORD_RESET_OTP_INVALID' } },
  });
  await app.authService.verifyPasswordResetOtp(DRIVER, 'driver', CODE);
  // The code is sent again together with the new PIN, although it was verified one step earlier.
  await app.auth().resetPassword({ phone: DRIVER, role: 'driver', otp: CODE, password: '998877' });
  // Problems are read from the store's error field, and the login with the new PIN then proves
  // that the change took effect.
  expect(app.auth().error).toBeNull();
  expect(await app.auth().login(DRIVER, '998877', 'driver')).toBe(true);
});
