/*
 * Checks accounts, sign-in, profile changes and the simulated bad network by sending requests to a
 * test service, as an app would. Most tests sign in or register first, pass the token they get to
 * later requests, and compare status codes and bodies. Routes under `/__local` play the part of
 * the outside world: they move the clock, change settings, lock accounts, act as the operator and
 * disturb the network. Within a test the order of requests matters, since each one builds on what
 * the earlier ones left in the service.
 */
import { io } from 'socket.io-client';
import { until } from '@/core/api/until';
import { driverApplication, serviceForTests } from './testClient.ts';

const RIDER = '0901234567';
const DRIVER = '0907654321';

const service = serviceForTests();

/**
 * Looks up `service.send` at each call, so loading this file does not read it yet.
 */
const send: typeof service.send = (...request) => service.send(...request);

test('one phone number can have a rider and a driver account, each with its own PIN', async () => {
  // The proof is for the role of rider, although the number is the one that the driver account
  // uses.
  const proof = await provePhone('rider', DRIVER);
  // In NFD each 'ỹ' is a 'y' plus a combining tilde, so these 50 visible letters have a length of
  // 100. The registration has to accept such a name.
  const application = {
    phone: DRIVER,
    applicantName: 'ỹ'.repeat(50).normalize('NFD'),
    privacyPolicyVersion: '8',
    termsVersion: '8',
  };
  const registered = await send('POST', '/auth/rider/register-direct', { application, phoneVerificationProof: proof });
  expect(registered.body.profile).toMatchObject({ role: 'rider', phone: DRIVER, requiresInitialPin: true });
  // Gives the new rider account a PIN other than the driver's; otherwise the mixed-up login below
  // would prove nothing.
  await send('POST', '/auth/rider/pin', { password: '222222' }, registered.body.token);

  const asDriver = await send('POST', '/auth/login', { role: 'driver', phone: DRIVER, password: '123456' });
  expect(asDriver.body.profile.id).not.toBe(registered.body.profile.id);
  expect((await send('GET', '/me/', undefined, registered.body.token)).status).toBe(200); // both stay signed in
  // The rider's PIN with the driver's role: the number is right, but the PIN belongs to the other
  // account.
  const mixedUp = await send('POST', '/auth/login', { role: 'driver', phone: DRIVER, password: '222222' });
  expect(mixedUp.status).toBe(400);
});

test('a sign-in on another device ends the earlier session and says why; a logout ends only its own', async () => {
  const first = await service.signIn('rider', RIDER);
  const second = await service.signIn('rider', RIDER);
  // The code tells the app that another sign-in took over, which a bare 401 would not.
  expect(await send('GET', '/me/', undefined, first)).toMatchObject({
    status: 401,
    body: { code: 'SESSION_REPLACED' },
  });
  // Logs out with the token that was already replaced. The second session must survive this.
  await send('POST', '/auth/logout', undefined, first);
  expect((await send('GET', '/me/', undefined, second)).status).toBe(200);
});

test('a locked account is refused everywhere until it is unlocked', async () => {
  const token = await service.signIn('driver', DRIVER);
  const setLocked = (locked: boolean) => send('PATCH', `/__local/accounts/driver/${DRIVER}`, { locked });
  // A function, so that the three requests are sent anew after each change of the lock. They cover
  // a token from before the lock, a new login and the phone check, which needs no token.
  const answers = async () => [
    await send('GET', '/drivers/me', undefined, token),
    await send('POST', '/auth/login', { role: 'driver', phone: DRIVER, password: '123456' }),
    await send('POST', '/auth/phone/check', { role: 'driver', phone: DRIVER }),
  ];
  await setLocked(true);
  for (const answer of await answers()) {
    expect(answer).toMatchObject({ status: 403, body: { code: 'ACCOUNT_LOCKED' } });
  }
  await setLocked(false);
  // The first answer uses the token from before the lock, so locking must not have ended that
  // session for good.
  for (const answer of await answers()) expect(answer.status).toBe(200);
});

test('a driver registration sent again with the same key makes no second account, and with another key it is refused', async () => {
  const phone = '0933333333';
  // All attempts share this application and its one phone proof; `register` changes single fields
  // of it.
  const application = {
    ...driverApplication(phone, await provePhone('driver', phone)),
    vehicleType: 'CAR_ELECTRIC_4',
    fuelType: 'ELECTRIC',
    vehicleSelection: { fuelType: 'ELECTRIC', passengers: 4 },
  };
  const register = (registrationKey: string, change: object = {}) =>
    send('POST', '/auth/driver/register-basic', { application: { ...application, ...change }, registrationKey });
  const key = '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b001';

  expect((await register(key, { referralCode: 'SAI0' })).status).toBe(400); // after 404 the app would send it again
  // Uses the same key and proof as the refused attempt above, so a refusal must not use them up.
  const first = await register(key);
  const repeated = await register(key);
  expect(repeated.body.profile).toEqual(first.body.profile);
  expect(first.body.profile).toMatchObject({ phone, driverOnboardingPending: true });
  // The phone number now has a driver account, and another key marks this as a new registration,
  // not a repeated one.
  expect((await register('8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b002')).status).toBe(409);
  // The right key does not help if the content has changed: with 6 passengers in place of 4, the
  // earlier answer is not given again.
  expect((await register(key, { vehicleSelection: { fuelType: 'ELECTRIC', passengers: 6 } })).status).toBe(400);
});

test('after five wrong PINs, even the right one is refused for five minutes', async () => {
  const login = (password: string) => send('POST', '/auth/login', { role: 'rider', phone: RIDER, password });
  // Runs for attempts 1 to 4, which are plain wrong PINs. The fifth, on the next line, is the one
  // that locks.
  for (let attempt = 1; attempt < 5; attempt++) expect((await login('000000')).status).toBe(400);
  expect(await login('000000')).toMatchObject({ status: 429, body: { lockedForSec: 300 } });
  expect((await login('123456')).status).toBe(429);
  // Moves the service's clock by 300,000 ms, the 300 seconds of the lock, so the test does not
  // have to wait.
  await send('POST', '/__local/clock', { aheadMs: 300_000 });
  expect((await login('123456')).status).toBe(200);
});

test('a forgotten PIN is reset with a code, which can be used once', async () => {
  const reset = { role: 'rider', phone: RIDER, otp: '123456' };
  await send('POST', '/auth/otp/request', { role: 'rider', phone: RIDER, purpose: 'reset' });
  // Checking the code does not use it up: the reset on the next line still succeeds with it.
  expect((await send('POST', '/auth/password/reset/verify-otp', reset)).body).toEqual({ verified: true });
  expect((await send('POST', '/auth/password/reset', { ...reset, password: '777777' })).status).toBe(200);
  expect(await send('POST', '/auth/password/reset', { ...reset, password: '888888' })).toMatchObject({
    status: 400,
    body: { code: 'PASSWORD_RESET_OTP_INVALID' },
  });
  // The PIN from the first reset still works, so the refused second one has changed nothing.
  expect((await send('POST', '/auth/login', { role: 'rider', phone: RIDER, password: '777777' })).status).toBe(200);
});

test('a changed phone number brings a new session, and the old one can still fetch it', async () => {
  const token = await service.signIn('rider', RIDER);
  const phone = '0988888888';
  const { body: request } = await send('POST', '/me/rider-phone-change/request', { phone }, token);
  const result = `/me/rider-phone-change/result/${request.requestId}`;
  // The request exists but is not verified yet, so there is no session to fetch.
  expect((await send('GET', result, undefined, token)).status).toBe(409);

  const verify = { requestId: request.requestId, code: '123456' };
  const changed = await send('POST', '/me/rider-phone-change/verify', verify, token);
  expect(changed.body.session.profile.phone).toBe(phone);
  // Asked with the old token. A phone that missed the answer to `verify` can still get its new
  // session this way.
  expect((await send('GET', result, undefined, token)).body.session).toEqual(changed.body.session);
  expect((await send('GET', '/me/', undefined, changed.body.session.token)).body.phone).toBe(phone);

  // Eleven minutes later the old token is no longer accepted.
  await send('POST', '/__local/clock', { aheadMs: 11 * 60_000 });
  expect((await send('GET', '/me/', undefined, token)).status).toBe(401);
});

test('an operator decides on a new phone number, and a later request replaces the earlier one', async () => {
  const token = await service.signIn('driver', DRIVER);
  const base = '/drivers/me/phone-change';
  const ask = async (phone: string) => (await send('POST', `${base}/request`, { phone }, token)).body;
  const open = async () => (await send('GET', base, undefined, token)).body;
  // Plays a step of the operator on one request, through a local route and without the driver's
  // token.
  const decide = (requestId: string, step: object) =>
    send('POST', `/__local/phone-changes/${requestId}/play`, { as: 'operator', ...step });
  const verify = (requestId: string) => send('POST', `${base}/verify`, { requestId, code: '123456' }, token);

  // Has to come before the first request, which is then expected to wait as PENDING for the
  // operator.
  await send('PATCH', '/__local/settings', { phoneChangeReview: { on: true } });
  const first = await ask('0988888881');
  expect(first).toMatchObject({ status: 'PENDING', otpExpiresAt: '' });
  // The code is refused as long as the operator has not approved the request.
  expect((await verify(first.requestId)).status).toBe(409);
  await decide(first.requestId, { step: 'reject', reason: 'Ảnh mờ.' });
  expect(await open()).toMatchObject({ status: 'REJECTED', rejectionReason: 'Ảnh mờ.' });

  const second = await ask('0988888882');
  // Once the driver has acknowledged the request, `open` has nothing more to show.
  await send('POST', `${base}/acknowledge`, { requestId: second.requestId }, token);
  expect(await open()).toBeNull();
  expect((await send('GET', `${base}/result/${first.requestId}`, undefined, token)).status).toBe(409);

  const third = await ask('0988888883');
  await decide(third.requestId, { step: 'approve' });
  // After the approval the request is ACTIVE and has a time, ending in Z, at which its code
  // expires. Only now can `verify` succeed.
  expect(await open()).toMatchObject({ status: 'ACTIVE', otpExpiresAt: expect.stringMatching(/Z$/) });
  expect((await verify(third.requestId)).body.session.profile.phone).toBe('0988888883');
});

test('a rider’s changes are stored together, once, and only if the rider has seen the latest values', async () => {
  const token = await service.signIn('rider', RIDER);
  const { body: view } = await send('GET', '/me/rider-review', undefined, token);
  // Reads from the view fetched at the start of the test. It is never refreshed, so after the
  // first stored change these fingerprints are out of date, which the 409 below relies on.
  const fingerprint = (key: string) => view.fields.find((field: { key: string }) => field.key === key).fingerprint;
  const submit = (submissionId: string, changes: object[]) =>
    send('POST', '/me/rider-review', { version: view.version, submissionId, changes }, token);
  const contact = { emergencyName: 'Mẹ', emergencyPhone: '0911111111' };
  const contactChange = { key: 'emergencyContact', value: contact, fingerprint: fingerprint('emergencyContact') };
  const badTaxCode = { key: 'personalTaxCode', value: '12', fingerprint: fingerprint('personalTaxCode') };
  const first = '8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b003';

  // One good and one bad change together. The error names only the tax code, yet the contact must
  // not be stored either, as the unchanged view on the following lines shows.
  const refused = await submit(first, [contactChange, badTaxCode]);
  expect(refused).toMatchObject({ status: 422, body: { fieldErrors: { personalTaxCode: expect.any(String) } } });
  expect((await send('GET', '/me/rider-review', undefined, token)).body).toEqual(view);

  // The id of the refused submission can be used again, now without the bad field.
  const applied = await submit(first, [contactChange]);
  // The same id again returns the first answer, even though the version sent with it is old by
  // now.
  expect((await submit(first, [contactChange])).body).toEqual(applied.body);
  // The same change under a new id counts as a new submission, and its version and fingerprint are
  // no longer the latest.
  expect((await submit('8c0b3f0e-4a39-4c43-9d39-0f6c7fd6b004', [contactChange])).status).toBe(409);

  // The operator's step comes before the private profile is read, where the new contact is
  // expected.
  await send('POST', `/__local/rider-reviews/${RIDER}/play`, { as: 'operator', step: 'verify' });
  expect((await send('GET', '/me/private-profile', undefined, token)).body).toMatchObject(contact);
});

test('a refusal set by a test keeps a driver offline, and the driver’s record shows it, except for the hidden ones', async () => {
  const token = await service.signIn('driver', DRIVER);
  const setRefusal = (onlineRefusal: object | null) =>
    send('PATCH', `/__local/accounts/driver/${DRIVER}`, { onlineRefusal });
  const goOnline = () => send('PATCH', '/drivers/me/online', { isOnline: true, resumeAfterDisconnect: false }, token);
  const eligibility = async () => (await send('GET', '/drivers/me', undefined, token)).body.eligibility;

  // The refusal shows in two places: going online fails with its code and text, and the driver's
  // record carries its `minTopupVnd` under `policy`.
  await setRefusal({ code: 'REVENUE_TOPUP_REQUIRED', error: 'Cần nạp ví.', minTopupVnd: 50_000 });
  expect(await goOnline()).toMatchObject({
    status: 409,
    body: { code: 'REVENUE_TOPUP_REQUIRED', error: 'Cần nạp ví.' },
  });
  expect(await eligibility()).toMatchObject({ canReceiveRides: false, policy: { minTopupVnd: 50_000 } });

  await setRefusal({ code: 'VERIFICATION_SELFIE_REQUIRED', error: 'Cần ảnh xác minh.' });
  expect(await goOnline()).toMatchObject({ status: 409, body: { code: 'VERIFICATION_SELFIE_REQUIRED' } });
  // This is one of the hidden refusals: going online has just failed, yet the record still says
  // that the driver can receive rides.
  expect(await eligibility()).toMatchObject({ canReceiveRides: true });

  // Null removes the refusal. The same request to go online now succeeds, so nothing else was in
  // the way.
  await setRefusal(null);
  expect(await goOnline()).toMatchObject({ status: 200, body: { isOnline: true } });
});

test('the same seed makes the same weather, whatever other requests there are', async () => {
  const token = await service.signIn('rider', RIDER);
  // Sets the weather anew, then notes the status of 20 equal requests as one string. With
  // `disturb`, another request goes between them; its own answer is ignored.
  const run = async (seed: number, disturb: boolean) => {
    await send('PUT', '/__local/weather', { seed, fail: 0.4 });
    const statuses: number[] = [];
    for (let call = 0; call < 20; call++) {
      statuses.push((await send('GET', '/me/', undefined, token)).status);
      if (disturb) await send('GET', '/notifications/unread-count', undefined, token);
    }
    return statuses.join(' ');
  };
  const first = await run(7, false);
  // The run must hold both failures and successes. If all statuses were alike, the comparison
  // below would say nothing about the seed.
  expect(first).toContain('503');
  expect(first).toContain('200');
  // Twenty additional requests in between must not shift which of the `/me/` requests fail.
  expect(await run(7, true)).toBe(first);
  expect(await run(8, false)).not.toBe(first);
});

test('in bad weather, events arrive twice, not at all, or late and with them all later ones', async () => {
  const token = await service.signIn('rider', RIDER);
  const auth = { token, simulator: false, rideQualityVersion: 1 };
  const socket = io(service.origin, { transports: ['websocket'], auth });
  const received: string[] = [];
  // Collects only the names of the events, in the order of their arrival; doubles stay visible.
  socket.onAny((event) => received.push(event));
  // Without this wait, an event could be emitted before the socket is there to receive it.
  await until(() => socket.connected);
  const emit = (event: string) => send('POST', '/__local/emit', { role: 'rider', phone: RIDER, event });
  // Each call sends the whole setting with the same seed and a delay of 500 ms; only the kind of
  // disturbance changes.
  const weather = (events: object) => send('PUT', '/__local/weather', { seed: 1, slowMs: 500, events });
  try {
    await weather({ double: 1 });
    await emit('twice');
    await weather({ drop: 1 });
    await emit('lost');
    await weather({ late: 1 });
    await emit('late');
    // From here no disturbance is asked for, so 'behind it' is not late by itself. It has to wait
    // because 'late' is still on its way, which keeps the events in order.
    await weather({});
    await emit('behind it');
    await pause(50);
    // After 50 of the 500 ms, neither of the held events may be here. 'lost' never comes.
    expect(received).toEqual(['twice', 'twice']);
    await pause(600);
    // In all 650 ms have passed, more than the delay, and both have arrived in the order they were
    // sent.
    expect(received).toEqual(['twice', 'twice', 'late', 'behind it']);

    await weather({ late: 1 });
    await emit('held back');
    // Closes the sockets while 'held back' is still waiting out its 500 ms. Opening them again
    // must not bring it back.
    await send('POST', '/__local/sockets', { open: false });
    await send('POST', '/__local/sockets', { open: true });
    await pause(600);
    expect(received).not.toContain('held back');
  } finally {
    // Runs even if an expectation fails, so the connection does not stay open after the test.
    socket.close();
  }
});

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/**
 * Goes through the phone check for a registration: the request returns a challenge, which is sent
 * back with the code in exchange for the proof. Callers then register with the same role and
 * number.
 */
async function provePhone(role: string, phone: string) {
  const { body: code } = await send('POST', '/auth/registration-phone/request', { role, phone });
  const verify = { role, phone, challenge: code.challenge, code: '123456' };
  return (await send('POST', '/auth/registration-phone/verify', verify)).body.proof as string;
}
