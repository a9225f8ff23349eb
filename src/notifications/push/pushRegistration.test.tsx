/*
 * Runs registration, sign-out and token release against a scripted server and a fake phone.
 * `startApp` loads new module instances for each simulated run of the app, so the state kept in
 * module variables begins anew, while storage can be handed on to imitate a restart. The tests
 * then call `register` and `unregister`, change the server's answers or the phone's state in
 * between, and compare the recorded requests and the phone's token. Time is faked, so whatever
 * waits for a timer needs `later` to move the clock.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { ScriptedAnswer } from '@/core/api/scriptedServer';

const SEND = 'PUT /notifications/push-token';
const REMOVE = 'DELETE /notifications/push-token';
/**
 * The fake phone's token for project `p1` until a release; a different value from `phoneToken`
 * shows that a release has happened.
 */
const token = 'token of p1';

/**
 * With 0 ms the clock stands still, but due timers and pending promises get their turn.
 */
const later = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

interface Run {
  environment?: 'local';
  answer?: ScriptedAnswer;
  /** What an earlier run has left on the phone. */
  storage?: typeof import('@/platform/storage').storage;
}

/** A fresh run of a build with a push project. */
async function startApp({ environment, answer = {}, storage: kept }: Run = {}) {
  // Without the reset, `isRegistered`, `sentToken`, `running` and `isDue` would survive from the
  // run before, and a restart could not be imitated.
  jest.resetModules();
  const storage = kept ?? jest.requireActual<typeof import('@/platform/storage')>('@/platform/storage').storage;
  // `doMock` is not hoisted, so it can use the local `storage`. It has to come before the imports
  // below, which load the modules that read the storage.
  jest.doMock('@/platform/storage', () => ({ storage }));
  const { appInfo } = await import('@/platform/appInfo');
  appInfo.applicationId = 'com.kivra.rider';
  appInfo.settings = { environment, pushProjectId: 'p1' };
  const { scriptServer } = await import('@/core/api/scriptedServer');
  const { pressAlert, shownAlert } = await import('@/platform/alert.fake');
  const { testDevice } = await import('@/platform/testDevice');
  const push = await import('./pushRegistration');
  return {
    server: scriptServer({ [SEND]: answer, [REMOVE]: {} }),
    device: testDevice,
    pressAlert,
    shownAlert,
    register: push.registerRelayPushNotifications,
    unregister: push.unregisterRelayPushToken,
    finishRemoval: (await import('./pushTokenRelease')).finishPushTokenRelease,
    // Asks the platform directly, past the registration, so that looking at the token neither
    // starts nor awaits a release.
    phoneToken: async () => (await import('@/platform/notifications')).pushToken('p1'),
    storage,
  };
}

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('the phone is registered once after each sign-in, and removed at the sign-out', async () => {
  const app = await startApp();
  // The first call starts the registration. The second finds it in `running`, waits for it and
  // returns, so one request is sent.
  await Promise.all([app.register(), app.register()]);
  await app.register();
  expect(app.server.requests.map(({ call, body }) => [call, body])).toEqual([
    [SEND, { token, platform: 'android', rideQualityVersion: 1 }],
  ]);
  await app.unregister();
  // The first sign-out has cleared `sentToken`, so this one sends no second DELETE and lets the
  // phone release its token instead.
  await app.unregister();
  await app.register();
  expect(app.server.calls()).toEqual([SEND, REMOVE, SEND]);
  expect(app.server.requests[1]?.body).toEqual({ token });
});

test('after a changed phone number, the phone is registered again with the new token', async () => {
  const app = await startApp();
  await app.register();
  const { setApiAuthToken } = await import('@/core/api/apiToken');
  // `isRegistered` compares with the session token captured before the request, so a new one makes
  // it false without a sign-out.
  setApiAuthToken('newer token');
  await app.register();
  await app.register();
  expect(app.server.calls()).toEqual([SEND, SEND]);
});

test('a refused registration can be tried again; one without an answer is removed at the sign-out, too', async () => {
  const app = await startApp({ answer: { status: 500 } });
  await expect(app.register()).rejects.toThrow();
  // `sentToken` is set before the request, so neither the 500 nor the lost answer clears it, and
  // the sign-out still has a token to remove.
  app.server.answer(SEND, 'lost');
  await expect(app.register()).rejects.toThrow();
  await app.unregister();
  expect(app.server.calls()).toEqual([SEND, SEND, REMOVE]);
});

test('a sign-out ends a registration that still runs, and waits for the server only for a short time', async () => {
  const app = await startApp({ answer: { afterMs: 1_000 } });
  // The handler is attached at once, because the sign-out aborts the request and the promise may
  // reject long before it is awaited.
  const registering = app.register().catch(() => {});
  await later();
  app.server.answer(REMOVE, 'silent');
  const signingOut = app.unregister();
  // Equals `REMOVAL_LIMIT_MS`. The sign-out cannot be awaited before this, since its deadline
  // passes only when the fake clock moves.
  await later(3_500);
  await signingOut;
  await registering;

  app.server.answer(REMOVE, {});
  await app.unregister();
  expect(app.server.calls()).toEqual([SEND, REMOVE]);
});

test('a test build asks for nothing and sends nothing', async () => {
  const app = await startApp({ environment: 'local' });
  app.device.set('notificationPermission', 'undetermined');
  // `remindWhenDisabled` would lead to the system's prompt, but `register` returns for a local
  // build before it looks at the permission.
  await app.register({ remindWhenDisabled: true });
  expect(app.server.calls()).toEqual([]);
  app.device.set('promptAnswer', 'denied');
  const { resolvePushPermission } = await import('./pushRegistration');
  const asked = resolvePushPermission();
  await later(1_000);
  expect(await asked).toBe('denied'); // the registration had not asked before
});

test('the reminder appears only with `remindWhenDisabled`, and the registration goes on after the settings', async () => {
  const app = await startApp();
  app.device.set('notificationPermission', 'denied');
  await app.register();
  expect([app.shownAlert(), app.server.calls()]).toEqual([null, []]);

  const silent = app.register();
  // Joins the silent registration first. As that one does not remind and ends unregistered, the
  // loop goes round again and starts one that does.
  const reminding = app.register({ remindWhenDisabled: true });
  await silent;
  await later(1_000);
  expect(app.shownAlert()).toMatchObject({ title: 'Hãy bật thông báo' });
  app.pressAlert('Mở Cài đặt');
  await later();
  app.device.set('appState', 'background');
  // Granted while the app is in the background, as a user would do it in the settings; the return
  // to `active` lets the waiting registration go on.
  app.device.set('notificationPermission', 'granted');
  app.device.set('appState', 'active');
  await reminding;
  expect(app.server.calls()).toEqual([SEND]);
});

test('after the user has left the booking screen, no reminder appears', async () => {
  const app = await startApp();
  app.device.set('notificationPermission', 'denied');
  const screen = new AbortController();
  const asking = app.register({ remindWhenDisabled: true, signal: screen.signal });
  // `register` is still waiting for the setup here, so `isCurrent()` is false before the loop is
  // entered and no registration starts.
  screen.abort();
  await later(1_000);
  await asking;
  expect([app.shownAlert(), app.server.calls()]).toEqual([null, []]);
});

test.each<[string, ScriptedAnswer]>([
  ['has ended the session', { status: 401, data: { code: 'SESSION_REPLACED' } }],
  ['does not answer', 'lost'],
])(
  'if the server %s at the sign-out, the phone releases its token, and the next account gets another',
  async (_, answer) => {
    const app = await startApp();
    await app.register();
    app.server.answer(REMOVE, answer);
    await app.unregister();
    expect(await app.phoneToken()).not.toBe(token);

    // Waits for the release before it asks for a token, so the old one cannot be registered for
    // the next account.
    await app.register();
    expect(app.server.requests.at(-1)).toMatchObject({ call: SEND, body: { token: await app.phoneToken() } });
    app.server.answer(REMOVE, {});
    const before = await app.phoneToken();
    await app.unregister();
    expect(await app.phoneToken()).toBe(before); // the server has removed it
  },
);

test('if the server refuses the session at the start, the token of the previous run is released', async () => {
  const app = await startApp();
  // Nothing was sent in this run, so there is no token to name in a DELETE, and the phone releases
  // its own.
  await app.unregister();
  expect(app.server.calls()).toEqual([]);
  expect(await app.phoneToken()).not.toBe(token);
});

test('a token that cannot be released offline is released later, before the next registration', async () => {
  const offline = await startApp({ answer: 'lost' });
  await expect(offline.register()).rejects.toThrow();
  offline.server.answer(REMOVE, 'lost');
  offline.device.set('online', false);
  await offline.unregister();
  expect(await offline.phoneToken()).toBe(token);

  const { storage } = offline;
  // `isDue` is false again in the new run; the note in the storage is what makes the release still
  // due.
  const restarted = await startApp({ storage });
  restarted.device.set('online', false);
  // The release fails, also at its immediate second try, so the registration stops before it sends
  // the old token.
  await expect(restarted.register()).rejects.toThrow();
  expect(restarted.server.calls()).toEqual([]);
  restarted.device.set('online', true);
  await restarted.finishRemoval();
  const fresh = await restarted.phoneToken();
  expect(fresh).not.toBe(token);
  await restarted.register();
  expect(restarted.server.requests.map(({ body }) => body)).toMatchObject([{ token: fresh }]);

  // A third run, whose name hides the timer helper in this test. The successful release has
  // removed the stored note.
  const later = await startApp({ storage });
  await later.finishRemoval();
  expect(await later.phoneToken()).toBe(token); // nothing is left to do
});
