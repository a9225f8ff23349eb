import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { ScriptedAnswer } from '@/core/api/scriptedServer';

const SEND = 'PUT /notifications/push-token';
const REMOVE = 'DELETE /notifications/push-token';
const token = 'token of p1';

const later = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

interface Run {
  environment?: 'local';
  answer?: ScriptedAnswer;
  /** What an earlier run has left on the phone. */
  storage?: typeof import('@/platform/storage').storage;
}

/** A fresh run of a build with a push project. */
async function startApp({ environment, answer = {}, storage: kept }: Run = {}) {
  jest.resetModules();
  const storage = kept ?? jest.requireActual<typeof import('@/platform/storage')>('@/platform/storage').storage;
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
    phoneToken: async () => (await import('@/platform/notifications')).pushToken('p1'),
    storage,
  };
}

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('the phone is registered once for each sign-in, and taken off the list with it', async () => {
  const app = await startApp();
  await Promise.all([app.register(), app.register()]);
  await app.register();
  expect(app.server.requests.map(({ call, body }) => [call, body])).toEqual([
    [SEND, { token, platform: 'android', rideQualityVersion: 1 }],
  ]);
  await app.unregister();
  await app.unregister();
  await app.register();
  expect(app.server.calls()).toEqual([SEND, REMOVE, SEND]);
  expect(app.server.requests[1]?.body).toEqual({ token });
});

test('a changed phone number brings another session, and the phone registers in that one, too', async () => {
  const app = await startApp();
  await app.register();
  const { setApiAuthToken } = await import('@/core/api/apiToken');
  setApiAuthToken('newer token');
  await app.register();
  await app.register();
  expect(app.server.calls()).toEqual([SEND, SEND]);
});

test('a refused registration is tried again, one without an answer is taken back at the sign-out all the same', async () => {
  const app = await startApp({ answer: { status: 500 } });
  await expect(app.register()).rejects.toThrow();
  app.server.answer(SEND, 'lost');
  await expect(app.register()).rejects.toThrow();
  await app.unregister();
  expect(app.server.calls()).toEqual([SEND, SEND, REMOVE]);
});

test('a sign-out overtakes a registration that still runs, and waits for the server no longer than it must', async () => {
  const app = await startApp({ answer: { afterMs: 1_000 } });
  const registering = app.register().catch(() => {});
  await later();
  app.server.answer(REMOVE, 'silent');
  const signingOut = app.unregister();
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
  await app.register({ remindWhenDisabled: true });
  expect(app.server.calls()).toEqual([]);
  app.device.set('promptAnswer', 'denied');
  const { resolvePushPermission } = await import('./pushRegistration');
  const asked = resolvePushPermission();
  await later(1_000);
  expect(await asked).toBe('denied'); // nobody had asked before
});

test('only who asks for it sees the prompt or the reminder, and the registration goes on after the settings', async () => {
  const app = await startApp();
  app.device.set('notificationPermission', 'denied');
  await app.register();
  expect([app.shownAlert(), app.server.calls()]).toEqual([null, []]);

  const silent = app.register();
  const reminding = app.register({ remindWhenDisabled: true });
  await silent;
  await later(1_000);
  expect(app.shownAlert()).toMatchObject({ title: 'Hãy bật thông báo' });
  app.pressAlert('Mở Cài đặt');
  await later();
  app.device.set('appState', 'background');
  app.device.set('notificationPermission', 'granted');
  app.device.set('appState', 'active');
  await reminding;
  expect(app.server.calls()).toEqual([SEND]);
});

test('a booking screen that was left asks nobody', async () => {
  const app = await startApp();
  app.device.set('notificationPermission', 'denied');
  const screen = new AbortController();
  const asking = app.register({ remindWhenDisabled: true, signal: screen.signal });
  screen.abort();
  await later(1_000);
  await asking;
  expect([app.shownAlert(), app.server.calls()]).toEqual([null, []]);
});

test.each<[string, ScriptedAnswer]>([
  ['has ended the session', { status: 401, data: { code: 'SESSION_REPLACED' } }],
  ['does not answer', 'lost'],
])(
  'signed out while the server %s, the phone gives its token up, and the next account gets another',
  async (_, answer) => {
    const app = await startApp();
    await app.register();
    app.server.answer(REMOVE, answer);
    await app.unregister();
    expect(await app.phoneToken()).not.toBe(token);

    await app.register();
    expect(app.server.requests.at(-1)).toMatchObject({ call: SEND, body: { token: await app.phoneToken() } });
    app.server.answer(REMOVE, {});
    const before = await app.phoneToken();
    await app.unregister();
    expect(await app.phoneToken()).toBe(before); // the server has heard of it
  },
);

test('a session that the server refuses at the start: the token of the run before is given up', async () => {
  const app = await startApp();
  await app.unregister();
  expect(app.server.calls()).toEqual([]);
  expect(await app.phoneToken()).not.toBe(token);
});

test('a token that cannot be given up without a connection goes later, and before anybody is registered', async () => {
  const offline = await startApp({ answer: 'lost' });
  await expect(offline.register()).rejects.toThrow();
  offline.server.answer(REMOVE, 'lost');
  offline.device.set('online', false);
  await offline.unregister();
  expect(await offline.phoneToken()).toBe(token);

  const { storage } = offline;
  const restarted = await startApp({ storage });
  restarted.device.set('online', false);
  await expect(restarted.register()).rejects.toThrow();
  expect(restarted.server.calls()).toEqual([]);
  restarted.device.set('online', true);
  await restarted.finishRemoval();
  const fresh = await restarted.phoneToken();
  expect(fresh).not.toBe(token);
  await restarted.register();
  expect(restarted.server.requests.map(({ body }) => body)).toMatchObject([{ token: fresh }]);

  const later = await startApp({ storage });
  await later.finishRemoval();
  expect(await later.phoneToken()).toBe(token); // nothing is left to do
});
