/*
 * Runs the session methods of the store against a simulated phone and a scripted server, and
 * compares what is left in the store, in the request header and in storage. Each `startApp` plays
 * a start of the app, while the phone keeps its records until `testDevice.reset()`; a second call
 * within a test is therefore a restart. Modules that hold state of the app, such as the socket or
 * the API token, are imported inside the tests after `startApp`. Time is fake, so a test must move
 * it with `later` before a delayed answer or a time limit can take effect.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { Socket } from 'socket.io-client';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { STORAGE_LIMIT_MS } from '@/platform/storageLimit';
import { testDevice } from '@/platform/testDevice';
import { testSocket } from '../api/testSocket';
import type { UserRole } from '../config/appVariant';
import { AUTH_PROFILE_KEY, type AuthSession, TOKEN_KEY } from './sessionTypes';
import { endProcessAfterWrites, startApp } from './startApp';

const PHONE = '0901234567';
const notAborted = new AbortController().signal;

/**
 * The token names its owner by default, so a token beside the profile of another account shows up
 * in a comparison.
 */
const aSession = (id = 'an', role: UserRole = 'rider', token = `token of ${id}`): AuthSession => ({
  token,
  profile: { id, role, phone: PHONE, name: `Name of ${id}` },
});

/**
 * Writes the two records directly, under the keys that `hydrate` reads, so a test can also leave a
 * profile that no sign-in would store.
 */
async function leaveOnPhone({ token, profile }: AuthSession): Promise<void> {
  await secureStorage.set(TOKEN_KEY, token);
  await storage.set(AUTH_PROFILE_KEY, JSON.stringify(profile));
}

/**
 * A missing profile is read as the text 'null' and so becomes null, which makes an empty phone
 * equal to `nothingOnPhone`.
 */
const onPhone = async () => ({
  token: await secureStorage.get(TOKEN_KEY),
  profile: JSON.parse((await storage.get(AUTH_PROFILE_KEY)) ?? 'null'),
});
const nothingOnPhone = { token: null, profile: null };

/**
 * Signs in by restoring, so the list of server calls starts empty. The logout has an answer by
 * default; an entry of the same name in `script` replaces it, because it is spread later.
 */
async function startSignedIn(session = aSession(), script = {}) {
  await leaveOnPhone(session);
  const app = await startApp({ 'POST /auth/logout': {}, ...script });
  await app.auth().hydrate();
  return app;
}

/**
 * The async variant also lets promises go on between the timers, which chains of requests and
 * writes need.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31) });
  testDevice.reset();
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

// The columns are the stored token, the stored profile and the role that is expected after the
// start. A null role means that the phone must count as signed out, even if one of the two records
// is there.
test.each([
  ['nothing', null, null, null],
  ['a rider', 'token of an', JSON.stringify(aSession().profile), 'rider'],
  ['a driver', 'token of an', JSON.stringify(aSession('an', 'driver').profile), 'driver'],
  ['a token alone', 'token of an', null, null],
  ['a profile alone', null, JSON.stringify(aSession().profile), null],
  ['half a profile', 'token of an', '{"id":"an","ro', null],
  ['an unknown role', 'token of an', '{"id":"an","role":"admin"}', null],
  ['an account without id', 'token of an', '{"id":"","role":"rider"}', null],
])('the start of the app on a phone that has stored %s', async (_, token, profile, role) => {
  if (token) await secureStorage.set(TOKEN_KEY, token);
  if (profile) await storage.set(AUTH_PROFILE_KEY, profile);
  const app = await startApp();
  const clearOnlineRecovery = jest.fn();
  const selectPreferenceAccount = jest.fn();
  // Has to come before `hydrate`, which calls these hooks while it restores.
  app.fillHooks({ clearOnlineRecovery, selectPreferenceAccount });

  await app.auth().hydrate();

  // `role && token` is the token if a session is expected and null otherwise, so a token without a
  // usable profile must not reach the store.
  expect(app.auth()).toMatchObject({ hydrated: true, token: role && token, role: role ?? 'rider' });
  expect(await app.bearer()).toBe(role && token);
  expect(clearOnlineRecovery).toHaveBeenCalledTimes(role ? 0 : 1);
  // A restored account is passed on with `true` as second argument; without a session there is one
  // call with null alone.
  expect(selectPreferenceAccount.mock.calls).toEqual(role ? [[{ id: 'an', role }, true]] : [[null]]);
});

test('a hanging storage delays the first screen only for a moment', async () => {
  await leaveOnPhone(aSession());
  testDevice.set('secureStorageReads', 'hang');
  const app = await startApp();
  void app.auth().hydrate();
  // One millisecond before the limit the store still waits. At the limit the read is given up, and
  // `hydrate` treats that like a phone without a session.
  await later(STORAGE_LIMIT_MS - 1);
  expect(app.auth().hydrated).toBe(false);
  await later(1);
  expect(app.auth()).toMatchObject({ hydrated: true, token: null, role: 'rider' });
});

test('a sign-in that is faster than the slow storage is kept', async () => {
  // Only the profile hangs, but `hydrate` waits for both records, so the sign-in below overtakes
  // it.
  testDevice.set('storageReads', 'hang');
  const app = await startApp();
  const restoring = app.auth().hydrate();
  await app.auth().acceptOtpSession(aSession('binh'), notAborted);
  // Now the slow read ends. The sign-in has changed the revision, so `hydrate` sets `hydrated` and
  // leaves the new token alone.
  await later(STORAGE_LIMIT_MS);
  await restoring;
  expect(app.auth()).toMatchObject({ hydrated: true, token: 'token of binh' });
  expect(await app.bearer()).toBe('token of binh');
});

test('a PIN sign-in lasts over a restart', async () => {
  const app = await startApp({ 'POST /auth/login': { data: aSession() } });
  expect(await app.auth().login(PHONE, '123456', 'rider')).toBe(true);
  expect(app.auth()).toMatchObject({ token: 'token of an', loading: false, error: null });

  const restarted = await startApp();
  await restarted.auth().hydrate();
  // The server's answer had no `requiresInitialPin`. The sign-in stores it as false, and the
  // restart finds it so.
  expect(restarted.auth()).toMatchObject({ token: 'token of an', profile: { id: 'an', requiresInitialPin: false } });
});

// The last column is the text in the store. It is null for an account of the other role: that
// sign-in fails too, but without a message there.
test.each([
  ['never comes', 'lost' as const, 'Mạng không ổn định. Vui lòng kiểm tra mạng rồi thử lại.'],
  ['breaks off', { data: '{"token":"tok' }, 'Đăng nhập không thành công.'],
  ['names nobody', { data: { token: 'token' } }, 'Đăng nhập không thành công.'],
  ['belongs to the other role', { data: aSession('an', 'driver') }, null],
])('a sign-in whose answer %s leaves nobody signed in and can be repeated', async (_, answer, text) => {
  // The answers are used in turn: the first attempt gets the odd one, the second a proper session.
  // The second can only succeed if the first has lowered `loading` and left nothing behind.
  const app = await startApp({ 'POST /auth/login': [answer, { data: aSession() }] });
  expect(await app.auth().login(PHONE, '123456', 'rider')).toBe(false);
  expect(app.auth()).toMatchObject({ token: null, loading: false, error: text });
  expect(await onPhone()).toEqual(nothingOnPhone);
  expect(await app.auth().login(PHONE, '123456', 'rider')).toBe(true);
});

test('fields of another type in a profile do not reach the screens: at a sign-in, after a restart, in a later read', async () => {
  const odd = { id: 'an', role: 'rider', phone: { number: 1 }, name: 7, avatar: ['a'], requiresInitialPin: 'no' };
  // What the sign-in makes of `odd`: the number 7 is readable as text, the object and the array
  // are not. The required phone then becomes an empty text, the optional avatar null.
  const usable = { id: 'an', role: 'rider', phone: '', name: '7', avatar: null, requiresInitialPin: false };
  const app = await startApp({ 'POST /auth/login': { data: { token: 'token', profile: odd } } });
  expect(await app.auth().login(PHONE, '123456', 'rider')).toBe(true);
  expect(app.auth().profile).toEqual(usable);

  // Puts the odd profile past the sign-in into storage, as if it had been written there unchecked.
  await leaveOnPhone({ token: 'token', profile: odd as never });
  const restarted = await startApp();
  await restarted.auth().hydrate();
  // Only the sign-in turns an unreadable flag into false. After a restart it is null.
  expect(restarted.auth().profile).toEqual({ ...usable, requiresInitialPin: null });
  // The same reading applies to newer fields: the phone number is taken over, while the name, an
  // object, becomes null.
  await restarted.auth().syncProfile({ id: 'an', role: 'rider', phone: PHONE, name: {} as never });
  expect(restarted.auth().profile).toMatchObject({ phone: PHONE, name: null });
});

// The five refusals come one after the other on the same store, so each attempt also shows whether
// the state of the one before is cleared.
test('a refused PIN tells what to do next', async () => {
  const refusal = (status: number, data: object) => ({ status, data: { error: 'Lời của máy chủ.', ...data } });
  const app = await startApp({
    'POST /auth/login': [
      refusal(401, {}),
      refusal(403, { applicationStatus: 'EXPIRED' }),
      refusal(429, { lockedForSec: 90 }),
      refusal(403, { code: 'LOGIN_OTP_REQUIRED' }),
      refusal(403, { code: 'ACCOUNT_LOCKED', error: undefined }),
    ],
  });
  const attempt = async () => {
    await app.auth().login(PHONE, '123456', 'rider');
    return app.auth();
  };
  // The first two refusals bring a text of the server, yet the screen gets this one. An expired
  // application therefore looks the same as a wrong PIN.
  const wrongPin = 'Sai số điện thoại hoặc mã PIN.';
  expect(await attempt()).toMatchObject({ error: wrongPin, loginLockedUntil: null });
  expect(await attempt()).toMatchObject({ error: wrongPin });
  // The clock stands still between the attempts, so the end of the lock can be compared exactly:
  // 90 seconds are 90,000 ms from now. The lock belongs to one role and one number.
  const lock = { loginLockedUntil: Date.now() + 90_000, loginLockScope: `rider:${PHONE}` };
  expect(await attempt()).toMatchObject({ error: 'Lời của máy chủ.', ...lock });
  // The demand for a code replaces the lock of the attempt before, so both of its fields are null
  // again.
  expect(await attempt()).toMatchObject({ loginOtpRequired: true, loginLockedUntil: null, loginLockScope: null });
  // This answer has no text of its own, so the app must supply one.
  expect(await attempt()).toMatchObject({ error: expect.stringContaining('đã bị khóa') });
});

test('a sign-in does not succeed after the user has left it', async () => {
  const app = await startApp({ 'POST /auth/login': { data: aSession(), afterMs: 1_000 } });
  const leaving = new AbortController();
  const login = app.auth().login(PHONE, '123456', 'rider', leaving.signal);
  // The answer needs 1,000 ms, so the user leaves halfway. The sign-in ends at once, without an
  // error text, and the time after that shows that a late answer changes nothing.
  await later(500);
  leaving.abort();
  expect(await login).toBe(false);
  await later(1_000);
  expect(app.auth()).toMatchObject({ token: null, loading: false, error: null });
});

test('a sign-in that cannot be stored is taken back, also when the phone writes it late', async () => {
  const app = await startApp();
  // Taken before the spy is set, so that the spy can still make the real write.
  const { set } = secureStorage;
  // The first write reports a failure at the limit and reaches the storage all the same. Taking
  // the sign-in back must therefore also catch a record that appears only after the failure. Later
  // writes are real again.
  jest.spyOn(secureStorage, 'set').mockImplementationOnce(async (key, value) => {
    await new Promise((resolve) => setTimeout(resolve, STORAGE_LIMIT_MS));
    void set(key, value);
    throw new Error('No outcome in time.');
  });
  const accepting = app.auth().acceptOtpSession(aSession(), notAborted);
  // The expectation is attached before time moves. Otherwise the promise would be rejected inside
  // `later`, with nobody listening yet.
  const failure = expect(accepting).rejects.toThrow('Không lưu được phiên đăng nhập. Vui lòng thử lại.');
  await later(STORAGE_LIMIT_MS);
  await failure;
  expect(await app.bearer()).toBeNull();
  expect(await onPhone()).toEqual(nothingOnPhone);
});

test('no driver gets a session whose selfie check could be skipped', async () => {
  const app = await startApp();
  // A driver's sign-in depends on this note. If it cannot be made, the sign-in is refused as a
  // whole, and neither the store nor the phone keeps a token.
  app.fillHooks({ markVerificationDue: () => Promise.reject(new Error('full')) });
  const accepting = app.auth().acceptOtpSession(aSession('an', 'driver'), notAborted);
  await expect(accepting).rejects.toThrow('Không chuẩn bị được phiên tài xế. Vui lòng thử lại.');
  expect(app.auth().token).toBeNull();
  expect(await onPhone()).toEqual(nothingOnPhone);
});

test('a sign-out uses the token while it is valid, and forgets the account after that', async () => {
  const steps: string[] = [];
  // A step is noted only when its 100 ms are over. If the sign-out did not wait for it, the steps
  // after it would come first in the list.
  const note = (step: string) => async () => {
    await new Promise((resolve) => setTimeout(resolve, 100)); // the server takes its time
    steps.push(step);
  };
  const noteNow = (step: string) => () => void steps.push(step);
  const app = await startSignedIn(aSession('an', 'driver'), {
    'POST /auth/logout': ({ headers }: { headers: Record<string, unknown> }) => {
      // Notes the header as the server sees it, which proves that the token is still attached when
      // the logout is sent.
      steps.push(`logout with ${headers.Authorization}`);
      return {};
    },
  });
  jest.spyOn(await import('../api/socket'), 'disconnectSocket').mockImplementation(noteNow('socket closes'));
  const { remove } = secureStorage;
  // Notes the removal and still carries it out, since the end of the test expects an empty phone.
  jest.spyOn(secureStorage, 'remove').mockImplementation((key) => {
    if (key === 'auth_token') steps.push('auth_token removed');
    return remove(key);
  });
  app.fillHooks({
    clearOnlineRecovery: noteNow('online recovery'),
    endCalls: note('calls end'),
    flushPreferences: (token) => note(`preferences of ${token}`)(),
    selectPreferenceAccount: (account) => void steps.push(`preference account ${account}`),
    markVerificationDue: note('selfie due'),
    dismissNotifications: note('notifications'),
    stopTripAudio: async (options) => void steps.push(`trip audio ${JSON.stringify(options)}`),
    unregisterPush: note('push'),
    endAvailability: note('offline'),
    clearInbox: noteNow('inbox'),
    clearNews: noteNow('news'),
    clearRides: noteNow('rides'),
    // Looks into the store at this moment: the token is still there, so the store is emptied after
    // the features have been cleared.
    resetDispatch: () => void steps.push(`dispatch, signed in: ${app.auth().token !== null}`),
    forgetTopup: noteNow('top-up'),
  });

  const leaving = app.auth().signOut();
  await later(1_000);
  await leaving;

  // The order is the point of the test. What may need the token, from the preferences to the
  // logout, comes before its removal; the inbox, the news, the rides and the other data in memory
  // come after it.
  expect(steps).toEqual([
    'online recovery',
    'calls end',
    'socket closes',
    'preferences of token of an',
    'preference account null',
    'selfie due',
    'notifications',
    'trip audio {"sosProtected":false,"notifyWhenSaved":true}',
    'push',
    'offline',
    'logout with Bearer token of an',
    'auth_token removed',
    'inbox',
    'news',
    'rides',
    'dispatch, signed in: true',
    'top-up',
  ]);
  // The role goes back to 'rider', although a driver was signed in.
  expect(app.auth()).toMatchObject({ token: null, profile: null, role: 'rider' });
  expect(await onPhone()).toEqual(nothingOnPhone);
  expect(await app.bearer()).toBeNull();
});

test('a sign-out succeeds although features and the server hang', async () => {
  const app = await startSignedIn(aSession(), { 'POST /auth/logout': 'silent' });
  // Never settles, so the sign-out can only end if it puts a limit on each of these waits. The
  // server stays silent as well.
  const hang = () => new Promise<void>(() => undefined);
  app.fillHooks({
    endCalls: hang,
    flushPreferences: hang,
    dismissNotifications: hang,
    stopTripAudio: hang,
    unregisterPush: hang,
    endAvailability: hang,
  });
  const leaving = app.auth().signOut();
  // One minute of fake time has to cover all the limits together; if it did not, the `await` below
  // would not return.
  await later(60_000);
  await leaving;
  expect(app.auth().token).toBeNull();
});

test('if the stored session cannot be removed, the user stays signed in, unless the sign-out is forced', async () => {
  const app = await startSignedIn();
  // The setting also makes removals fail, so the token cannot be taken off the phone.
  testDevice.set('secureStorageWrites', 'fail');
  const text = 'Chưa xoá được phiên trên thiết bị. Vui lòng thử đăng xuất lại.';
  await expect(app.auth().signOut()).rejects.toThrow(text);
  // Store and header have to agree: had only one of them lost the token, the app would look signed
  // in while its requests were refused, or the reverse.
  expect(app.auth().token).toBe('token of an');
  expect(await app.bearer()).toBe('token of an');

  // The storage still fails. A forced sign-out clears the memory all the same and does not throw.
  await app.auth().signOut({ force: true });
  expect(app.auth().token).toBeNull();
  expect(await app.bearer()).toBeNull();
});

test('two sign-outs at once send one request', async () => {
  const app = await startSignedIn();
  // The second call joins the first, although only the second is forced.
  await Promise.all([app.auth().signOut(), app.auth().signOut({ force: true })]);
  expect(app.server.calls()).toEqual(['POST /auth/logout']);
  expect(app.auth().token).toBeNull();
});

test('a sign-out during a sign-in wins', async () => {
  const app = await startApp({ 'POST /auth/login': { data: aSession(), afterMs: 1_000 }, 'POST /auth/logout': {} });
  const login = app.auth().login(PHONE, '123456', 'rider');
  // The sign-out comes while the login is still on its way. Its answer, a valid session, arrives
  // 500 ms later and must not be accepted any more.
  await later(500);
  await app.auth().signOut({ force: true });
  await later(1_000);
  expect(await login).toBe(false);
  expect(app.auth()).toMatchObject({ token: null, loading: false });
  expect(await onPhone()).toEqual(nothingOnPhone);
});

test('the second account on a phone finds nothing of the first', async () => {
  const app = await startSignedIn(aSession('an'));
  const forget = jest.fn();
  const { registerAccountCacheClearer } = await import('../api/memoryReadCache');
  registerAccountCacheClearer(forget);
  await app.auth().signOut();
  // Counted before the second sign-in, so the clearing is the work of the sign-out alone.
  expect(forget).toHaveBeenCalledTimes(1);

  await app.auth().acceptOtpSession(aSession('binh', 'driver'), notAborted);
  // Neither the id nor the role fits the account that is signed in now, so the fields are dropped
  // from the store and from the phone.
  await app.auth().syncProfile({ id: 'an', role: 'rider', name: 'A late answer for the first account' });
  expect(app.auth().profile).toEqual(aSession('binh', 'driver').profile);
  expect(await onPhone()).toEqual(aSession('binh', 'driver'));
});

// Each row has the id and the number of the next sign-in, and whether the noted change stays. It
// stays if a stranger with an unrelated number signs in. It goes if the account itself arrives
// with the new number, or if its former number now belongs to another account.
test.each([
  ['somebody else', 'binh', '0933333333', true],
  ['the account itself', 'an', '0912345678', false],
  ['a new owner of its former number', 'binh', PHONE, false],
])('an unconfirmed change of the phone number, after a sign-in of %s', async (...row) => {
  const [, id, phone, isKept] = row;
  const app = await startApp();
  const { notePhoneMove, readPhoneMove } = await import('./rememberedPhones');
  await notePhoneMove('rider', { accountId: 'an', requestId: 'r1', from: PHONE, to: '0912345678', sentAt: Date.now() });
  const { token, profile } = aSession(id);
  await app.auth().acceptOtpSession({ token, profile: { ...profile, phone } }, notAborted);
  await later(10);
  expect((await readPhoneMove('rider')) !== null).toBe(isKept);
});

type App = Awaited<ReturnType<typeof startApp>>;
/**
 * The same account and profile as the first session, with another token: what a renewal brings.
 */
const newerToken = aSession('an', 'rider', 'newer token');

// The process may end between any two writes. The next one must then find one complete account, or none.
test.each<[string, (app: App) => Promise<unknown>]>([
  ['a sign-out', (app) => app.auth().signOut({ force: true })],
  ['a new token', (app) => app.auth().refreshRiderSession(newerToken, 'token of an', notAborted)],
  [
    'a sign-in after a forced sign-out that could not remove the session',
    async (app) => {
      // The writes fail only for the sign-out, so the session of the first account is still on the
      // phone when the second one signs in over it.
      testDevice.set('secureStorageWrites', 'fail');
      await app.auth().signOut({ force: true });
      testDevice.set('secureStorageWrites', undefined);
      await app.auth().acceptOtpSession(aSession('binh'), notAborted);
    },
  ],
])('if the process ends during %s, no accounts are mixed', async (_, change) => {
  const found = [];
  // Each round allows one write more than the last, so the process ends once at each point from
  // before the first write to after the sixth.
  for (let writes = 0; writes <= 6; writes += 1) {
    // Writes both records anew, so a round starts from a complete session, whatever the one before
    // has left.
    const app = await startSignedIn();
    endProcessAfterWrites(writes);
    // Not awaited, because a change whose process has ended may stay open forever. Its failure
    // does not matter here, only what the next start finds.
    change(app).catch(() => {});
    await later(60_000);
    jest.restoreAllMocks();

    const restarted = await startApp();
    await restarted.auth().hydrate();
    const { token, profile } = restarted.auth();
    found.push({ token, profile });
  }
  // The sessions that may be found. A token of one account with the profile of the other is not
  // among them and would fail here.
  for (const session of found)
    expect([aSession(), aSession('binh'), newerToken, nothingOnPhone]).toContainEqual(session);
  // With no write allowed, the old session must still be there. With six, the change must have got
  // through, which shows that the rounds cover it from start to end.
  expect(found[0]).toEqual(aSession());
  expect(found.at(-1)).not.toEqual(aSession());
});

test('a new token takes the place of the old one, or changes nothing', async () => {
  const app = await startSignedIn();
  const renewed = { token: 'newer token', profile: { ...aSession().profile, phone: '0907654321' } };

  // The session is of another account than the one signed in, so the renewal is cancelled before
  // anything is written. 'canceled' is the message of axios's `CanceledError`.
  const ofAnother = app.auth().refreshRiderSession(aSession('binh'), 'token of an', notAborted);
  await expect(ofAnother).rejects.toThrow('canceled');
  // Only the storage of the profile fails, while the one of the token works. The renewal can thus
  // fail halfway and has to be taken back.
  testDevice.set('storageWrites', 'fail');
  const refused = app.auth().refreshRiderSession(renewed, 'token of an', notAborted);
  await expect(refused).rejects.toThrow('Không lưu được phiên đăng nhập. Vui lòng thử lại.');
  expect(app.auth()).toMatchObject(aSession());
  expect(await app.bearer()).toBe('token of an');

  testDevice.set('storageWrites', undefined);
  await app.auth().refreshRiderSession(renewed, 'token of an', notAborted);
  expect(app.auth()).toMatchObject(renewed);
  expect(await onPhone()).toEqual(renewed);
  expect(await app.bearer()).toBe('newer token');

  // The expected token is no longer the current one, so a renewal that was asked for under it
  // comes too late.
  const late = app.auth().refreshRiderSession(aSession('an', 'rider', 'third token'), 'token of an', notAborted);
  await expect(late).rejects.toThrow('canceled');
});

test('a new token closes the socket of the former one; the same token again leaves it open', async () => {
  const app = await startSignedIn();
  const { getSocket, holdSocket } = await import('../api/socket');
  // Makes the app hold an open socket that belongs to the first token.
  holdSocket(testSocket as unknown as Socket, 'token of an');
  await app.auth().refreshRiderSession(newerToken, 'token of an', notAborted);
  expect(getSocket()).toBeNull();

  // The token is renewed by itself this time. `refreshOwnSession` compares the two and keeps the
  // connection if they are equal.
  holdSocket(testSocket as unknown as Socket, newerToken.token);
  await app.auth().refreshRiderSession(newerToken, newerToken.token, notAborted); // if the app ended before it noted the renewal
  expect(getSocket()).toBe(testSocket);
});

test('a request that runs during a renewal keeps its outcome, and a refusal of the old token signs nobody out', async () => {
  const app = await startSignedIn(aSession(), {
    'POST /done': { data: 'done', afterMs: 1_000 },
    'POST /refused': { status: 400, afterMs: 1_000 },
    'POST /ended': { status: 401, afterMs: 1_000 },
  });
  const { apiClient } = await import('../api/apiClient');
  const { lastingRequest } = await import('../network/lastingRequest');
  const { setUnauthorizedHandler } = await import('../api/unauthorized');
  // Takes the place of the handler that reacts to a refused session, so its calls can be counted.
  const refuseSession = jest.fn();
  setUnauthorizedHandler(refuseSession);
  const send = (path: string) => lastingRequest((signal) => apiClient.post(path, {}, { signal }));

  // `allSettled` keeps the outcomes in the order of the paths and does not stop at the first
  // failure.
  const outcomes = Promise.allSettled(['/done', '/refused', '/ended'].map(send));
  await later(500);
  await app.auth().refreshRiderSession(newerToken, 'token of an', notAborted);
  await later(500);
  expect(await outcomes).toMatchObject([
    { value: { data: 'done' } },
    { reason: { response: { status: 400 } } },
    { reason: { response: { status: 401 } } },
  ]);
  expect(refuseSession).not.toHaveBeenCalled();

  // The same refusal, now of a request with the current token, does reach the handler. Without
  // this part, the test would also pass if the handler were not connected at all.
  const ofTheNewToken = expect(send('/ended')).rejects.toMatchObject({ response: { status: 401 } });
  await later(1_000);
  await ofTheNewToken;
  expect(refuseSession).toHaveBeenCalledTimes(1);
});

test('a session goes on with a renewed token, even if that could not be stored, and ends with the sign-out', async () => {
  const app = await startSignedIn();
  const { captureApiAuthSession } = await import('../api/apiToken');
  const { registerAccountCacheClearer, registerOutgoingClearer } = await import('../api/memoryReadCache');
  const forgotten: string[] = [];
  registerAccountCacheClearer(() => void forgotten.push('read'));
  registerOutgoingClearer(() => void forgotten.push('written'));
  // Gives a function that tells later whether the session of this moment is still the same one.
  const isSameSession = captureApiAuthSession();

  testDevice.set('storageWrites', 'fail');
  await app
    .auth()
    .refreshRiderSession(newerToken, 'token of an', notAborted)
    .catch(() => {});
  testDevice.set('storageWrites', undefined);
  // `refreshOwnSession` announces the new token to the API before it stores it. Although the
  // storing fails, the session counts as the same, and no cache has been cleared.
  expect([app.auth().token, isSameSession(), forgotten]).toEqual(['token of an', true, []]);
  await app.auth().refreshRiderSession(newerToken, 'token of an', notAborted);
  // A successful renewal clears what was read, but not what is waiting to be sent, since the
  // account stays the same.
  expect([app.auth().token, isSameSession(), forgotten]).toEqual(['newer token', true, ['read']]);

  await app.auth().signOut();
  const isStillSignedOut = captureApiAuthSession();
  // The sign-out adds one clearing of each kind: now the outgoing data is dropped as well.
  expect([isSameSession(), forgotten]).toEqual([false, ['read', 'read', 'written']]);
  // Signs in with the very token that was used before. It is a new session all the same, so the
  // check does not rest on comparing tokens.
  await app.auth().acceptOtpSession(newerToken, notAborted);
  expect([isSameSession(), isStillSignedOut()]).toEqual([false, false]);
});

test('a newer profile is stored with the same token', async () => {
  const app = await startSignedIn();
  await app.auth().syncProfile({ id: 'an', role: 'rider', name: 'New name' });
  // The comparison is exact: the token is the same, and fields that the profile lacks are not
  // filled in with null.
  expect(await onPhone()).toEqual({ token: 'token of an', profile: { ...aSession().profile, name: 'New name' } });
});

test('a registration makes the permission introduction due, also after a restart', async () => {
  const app = await startApp({ 'POST /auth/rider/register-direct': { data: aSession() } });
  // These fields travel inside `application`, while the proof is sent beside it, although the
  // caller passes all of them as one object.
  const application = { phone: PHONE, applicantName: 'An', privacyPolicyVersion: '8', termsVersion: '8' };
  await app.auth().registerRiderDirect({ ...application, phoneVerificationProof: 'proof' });
  expect(app.server.requests[0].body).toEqual({ application, phoneVerificationProof: 'proof' });
  expect(app.auth()).toMatchObject({ token: 'token of an', loading: false });

  // A new start of the app, so the state read below has to come from the phone and not from
  // memory.
  await startApp();
  const { readPermissionIntroState } = await import('../permissions/introductionState');
  expect(await readPermissionIntroState('rider')).toBe('registration-pending');
});

test('a sign-up gets its answer, even if its screen closes at the sign-in', async () => {
  // The extra field is no part of a session. It must reach the caller, who gets the server's
  // answer unchanged.
  const session = { ...aSession('an', 'driver'), referralBinding: { ok: true } };
  const app = await startApp({
    'POST /auth/driver/complete-registration': { data: session },
    'POST /auth/driver/accept-privacy': {},
  });
  const { acceptDriverPrivacyLocal } = await import('./driverPrivacyAcceptance');
  // The acceptance is noted on the phone before there is an account. This is what the second
  // request reports.
  await acceptDriverPrivacyLocal();
  const screen = new AbortController();
  // Aborts the signal of the screen as soon as a token is in the store, the way a sign-up screen
  // closes at the sign-in. The call must still answer with the session and not with a
  // cancellation.
  (await import('./authStore')).useAuthStore.subscribe(({ token }) => token && screen.abort());

  const completion = { phone: PHONE, otp: '111111', password: '123456' };
  expect(await app.auth().completeDriverRegistration(completion, screen.signal)).toEqual(session);
  // The report of the privacy acceptance is not awaited by the registration, so it gets a moment
  // to be sent.
  await later(0);
  expect(app.server.requests.map(({ body }) => body)).toEqual([
    { ...completion, privacyPolicyVersion: '8' },
    { privacyPolicyVersion: '8' },
  ]);
});

test('a wrong code of a PIN reset reaches the screen, other failures only the store', async () => {
  const wrongCode = { status: 400, data: { code: 'PASSWORD_RESET_OTP_INVALID', error: 'Mã không đúng.' } };
  // The three answers are used in turn: a wrong code, a failure of the server, a success.
  const app = await startApp({ 'POST /auth/password/reset': [wrongCode, { status: 500 }, { data: { ok: true } }] });
  const body = { phone: PHONE, otp: '111111', password: '123456', role: 'rider' as const };
  // Only this failure is thrown, and its text is in the store as well. The 500 below gives null
  // instead.
  await expect(app.auth().resetPassword(body)).rejects.toMatchObject({ response: { status: 400 } });
  expect(app.auth().error).toBe('Mã không đúng.');
  expect(await app.auth().resetPassword(body)).toBeNull();
  expect(await app.auth().resetPassword(body)).toEqual({ ok: true });
  expect(app.auth()).toMatchObject({ loading: false, error: null });
});

// The request itself succeeds, but its content does not confirm the new PIN, such as the page of a
// Wi-Fi network that answers in the server's place.
test.each(['', '<html>Wi-Fi</html>'])('a new PIN that is answered with "%s" counts as not saved', async (data) => {
  const app = await startApp({ 'POST /auth/password/reset': { data } });
  const body = { phone: PHONE, otp: '111111', password: '246810', role: 'rider' as const };
  expect(await app.auth().resetPassword(body)).toBeNull();
  expect(app.auth().error).toBe('Không đặt lại được mật khẩu.');
});

test('a new PIN whose answer is lost ends the lock of the former one, a refused one does not', async () => {
  const app = await startApp({
    'POST /auth/login': { status: 429, data: { lockedForSec: 300 } },
    'POST /auth/password/reset': [{ status: 422 }, 'lost'],
  });
  const reset = () => app.auth().resetPassword({ phone: PHONE, otp: '111111', password: '246810', role: 'rider' });
  await app.auth().login(PHONE, '123456', 'rider');
  // The 422 is a clear refusal: the former PIN still applies, and so does its lock.
  expect(await reset()).toBeNull();
  expect(app.auth()).toMatchObject({ loginLockScope: `rider:${PHONE}` });
  // No answer came, so the new PIN may have been saved. The result is null again, but the lock of
  // the former PIN no longer keeps the user from trying.
  expect(await reset()).toBeNull();
  expect(app.auth()).toMatchObject({ loginLockedUntil: null, loginLockScope: null });
});

test('an account that the server does not delete stays signed in', async () => {
  const app = await startSignedIn(aSession(), { 'DELETE /me/account': [{ status: 409 }, { status: 204 }] });
  const { setRememberedPhone, getRememberedPhone } = await import('./rememberedPhones');
  const typed = '0987654321'; // typed before a social sign-in: the account has another number, or none
  // Stored without the spaces around it. It differs from the number of the account, which the
  // remembered number need not match.
  await setRememberedPhone('rider', ` ${typed} `);
  // Holds one entry for each kind of data on the phone; the hooks take out what they are asked to
  // forget, by account id or by phone number.
  const kept = new Set(['places of an', `registration of ${PHONE}`]);
  app.fillHooks({
    deletePlaces: async (id) => void kept.delete(`places of ${id}`),
    forgetRegistration: async ({ phone }) => void kept.delete(`registration of ${phone}`),
  });

  // The 409 is a clear refusal, so the session, the remembered number and the data of the features
  // all stay.
  await expect(app.auth().deleteAccount()).rejects.toMatchObject({ response: { status: 409 } });
  expect(kept.size).toBe(2);
  expect(app.auth().token).toBe('token of an');
  expect(await getRememberedPhone('rider')).toBe(typed);

  await app.auth().deleteAccount();
  expect(app.auth().token).toBeNull();
  // Forgotten although it is not the number of the deleted account: the role decides, not the
  // number.
  expect(await getRememberedPhone('rider')).toBeNull();
  expect(kept.size).toBe(0);
});

// After the name come the answer to the deletion, the duration of the next login and the expected
// calls of `deletePlaces`. The deletion is answered after 5,000 ms, so a login of 0 ms is over by
// then, and one of 8,000 ms still runs.
test.each([
  ['has signed in', { status: 204 }, 0, [['an']]],
  ['is signing in', { status: 204 }, 8_000, [['an']]],
  ['has signed in, and leaves the outcome open', 'lost', 0, []],
] as const)(
  'if a deletion is answered when the next rider %s, their data stays',
  async (_, answer, loginMs, deleted) => {
    const next = { token: 'token of binh', profile: { ...aSession('binh').profile, phone: '0912345678' } };
    const app = await startSignedIn(aSession(), {
      'DELETE /me/account': () => new Promise((resolve) => setTimeout(resolve, 5_000, answer)),
      'POST /auth/login': { data: next, afterMs: loginMs },
    });
    const { setRememberedPhone, getRememberedPhone } = await import('./rememberedPhones');
    const deletePlaces = jest.fn(async () => {});
    app.fillHooks({ deletePlaces });

    const deletion = app
      .auth()
      .deleteAccount()
      .catch(() => {});
    await later(100);
    await app.auth().signOut({ force: true }); // a read was refused: the account is gone
    // The number of the next rider is remembered under the same role, so clearing that role when
    // the late answer comes would take it away.
    await setRememberedPhone('rider', next.profile.phone);
    void app.auth().login(next.profile.phone, '123456', 'rider');
    await later(30_000);
    await deletion;
    expect(app.auth()).toMatchObject(next);
    expect(await getRememberedPhone('rider')).toBe(next.profile.phone);
    // The places are deleted by the id of the first account, and only if the server has confirmed
    // the deletion. A lost answer deletes nothing.
    expect(deletePlaces.mock.calls).toEqual(deleted);
    // Asking for the profile would now be answered for the next account and could tell nothing
    // about the deleted one.
    expect(app.server.calls()).not.toContain('GET /me/');
  },
);

// After the description come the answer to the deletion, the answer to the read of the profile
// that follows, and the text for the user. Null means that the deletion counts as done. If the
// account is still there, the first failure is reported; if the read settles nothing, as with a
// session replaced by another phone, the outcome is called unconfirmed.
test.each([
  ['gone', 'lost', { status: 401, data: { code: 'SESSION_ENDED' } }, null],
  ['gone', { status: 503 }, { status: 404 }, null],
  ['there', 'lost', {}, 'Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.'],
  ['there', { status: 503 }, {}, 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.'],
  ['out of reach', 'lost', 'lost', /^Chưa xác nhận được kết quả/],
  ['taken by another phone', 'lost', { status: 401, data: { code: 'SESSION_REPLACED' } }, /^Chưa xác nhận/],
] as const)('a deletion without an answer: the account is %s', async (_, answer, account, message) => {
  const app = await startSignedIn(aSession(), { 'DELETE /me/account': answer, 'GET /me/': account });
  const { extractApiError } = await import('../api/apiErrors');
  const deletion = app.auth().deleteAccount();
  // Becomes null on success and otherwise the text that a screen would show. It is attached before
  // time moves, so a rejection finds a listener.
  const failure = deletion.then(
    () => null,
    (error) => extractApiError(error, ''),
  );
  await later(60_000);
  if (message === null) expect(await failure).toBeNull();
  else expect(await failure).toMatch(message);
  // The session ends only if the account is known to be gone; with an open outcome the user stays
  // signed in.
  expect(app.auth().token).toBe(message === null ? null : 'token of an');
  // The deletion is sent once, whatever its outcome. What became of it is found out by reading,
  // not by sending it again.
  expect(app.server.calls().filter((call) => call === 'DELETE /me/account')).toHaveLength(1);
});
