/*
 * Runs the preferences store, its storage and the sync together on a fake device, a fake clock and
 * a scripted server. A test selects an account in the shared store, changes choices or runs a
 * sync, and then checks what the store shows, what the stored record holds or what the server
 * received. The store outlives a test, so the setup deselects the account, and the syncs made by
 * startSync are aborted afterwards.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { createAccountPreferencesSync, flushPendingAccountPreferences } from './accountPreferencesSync';
import { useNotificationPrefsStore } from './notificationPrefsStore';
import { keepChoices } from './testPreferences';

const AN = { id: 'an', role: 'rider' } as const;
const BINH = { id: 'binh', role: 'driver' } as const;

const prefs = () => useNotificationPrefsStore.getState();
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
/**
 * The key joins role and id, so one id has separate records as rider and as driver. Gives null if
 * nothing is stored.
 */
const stored = async ({ id, role }: { id: string; role: string }) =>
  JSON.parse((await storage.get(`kivra_account_prefs_v2:${role}:${id}`)) ?? 'null');

let ends: AbortController[] = [];
function startSync(token = 'token of an') {
  const end = new AbortController();
  ends.push(end);
  return createAccountPreferencesSync(token, end.signal);
}

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  await prefs().selectAccount(null);
});
afterEach(() => {
  for (const end of ends) end.abort();
  ends = [];
  jest.useRealTimers();
});

test('the phone keeps a choice, and each account has its own', async () => {
  await prefs().selectAccount(AN);
  expect(prefs()).toMatchObject({ soundEnabled: true, hydrated: true });
  prefs().setSoundEnabled(false);
  // The store writes in the background and gives no promise to wait for. Advancing by 0 ms lets
  // the pending promise steps run.
  await later(0);

  // Not awaited at first, to see the state during the read: the default true must show, not the
  // false of the previous account.
  const reading = prefs().selectAccount(BINH);
  expect(prefs()).toMatchObject({ soundEnabled: true, hydrated: false });
  await reading;
  expect(prefs().soundEnabled).toBe(true);
  await prefs().selectAccount(AN);
  expect(prefs().soundEnabled).toBe(false);
});

test('the choices that the phone once had for all accounts go to the first restored account only', async () => {
  await storage.set(
    'kivra_notification_prefs_v1',
    '{"soundEnabled":false,"chatNotifyEnabled":false,"vibrateOnOffer":1}',
  );
  await prefs().selectAccount(BINH); // has just signed in, so it does not get them
  expect(prefs().soundEnabled).toBe(true);

  // The first call may take over the shared choices and the second may not. The second must not
  // cancel that right while the first is still reading.
  void prefs().selectAccount(AN, true);
  await prefs().selectAccount(AN); // the signed-in account is selected again while the record is read
  expect(prefs()).toMatchObject({ soundEnabled: false, chatNotifyEnabled: false, vibrateOnOffer: true });
  // This account may take them over too, but the owner key already names the first one, so it gets
  // an empty set and the default true.
  await prefs().selectAccount({ id: 'chi', role: 'rider' }, true);
  expect(prefs().soundEnabled).toBe(true);
});

test('a choice made before the record could be read replaces the stored one, and the others stay', async () => {
  await storage.set(
    'kivra_account_prefs_v2:rider:an',
    JSON.stringify({
      version: 2,
      values: { soundEnabled: true, vibrateOnOffer: false },
      pending: { vibrateOnOffer: false },
    }),
  );
  testDevice.set('storageReads', 'hang');
  const reading = prefs().selectAccount(AN);
  // The read never answers, so the selection has to give up by itself within these 3.5 seconds.
  // Otherwise the next line would wait forever.
  await later(3_500);
  await reading;
  // The stored false is still unknown here, so the default true is shown.
  expect(prefs()).toMatchObject({ hydrated: true, vibrateOnOffer: true });

  testDevice.set('storageReads', undefined);
  prefs().setSoundEnabled(false);
  await later(0);
  expect(prefs()).toMatchObject({ soundEnabled: false, vibrateOnOffer: false });
  // The new soundEnabled false replaces the stored true, while vibrateOnOffer false comes from the
  // record. Both are pending: one is new, the other was never confirmed.
  const choices = { soundEnabled: false, vibrateOnOffer: false };
  expect(await stored(AN)).toEqual({ version: 2, values: choices, pending: choices });
});

test('defaults are never sent; choices that the server lacks are sent, and its own are taken over', async () => {
  const server = keepChoices({ soundEnabled: false });
  await prefs().selectAccount(AN);
  expect(await startSync()()).toBe(true);
  expect(server.calls()).toEqual(['GET /me/preferences']);
  expect(prefs().soundEnabled).toBe(false);

  // The scripted server answers from this same object, so deleting the key makes it forget the
  // choice. The phone still has it, confirmed earlier, and therefore offers it with onlyIfUnset.
  delete server.choices.soundEnabled; // as after a move to another server
  await startSync()();
  expect(server.requests.at(-1)).toMatchObject({
    body: { preferences: { soundEnabled: false }, onlyIfUnset: true },
    headers: { Authorization: 'Bearer token of an' },
  });
});

test('a choice that is changed while it is being sent is sent again, and shown all the time', async () => {
  const server = keepChoices();
  await prefs().selectAccount(AN);
  const sync = startSync();
  await sync();
  // The handler moves the fake clock itself, so the request stays open for 50 ms while the test
  // makes the second choice.
  server.answer('PATCH /me/preferences', async (request) => {
    await later(50);
    return server.keep(request);
  });
  prefs().setSoundEnabled(false);
  const first = sync();
  prefs().setSoundEnabled(true);
  const second = sync();
  await Promise.all([first, second]);

  const sent = server.requests.filter(({ call }) => call.startsWith('PATCH')).map(({ body }) => body);
  // Only the last request is fixed: it must carry true, or the server would be left with the older
  // false.
  expect(sent.at(-1)).toEqual({ preferences: { soundEnabled: true }, onlyIfUnset: false });
  expect(server.choices).toEqual({ soundEnabled: true });
  expect(prefs().soundEnabled).toBe(true);
  expect((await stored(AN)).pending).toEqual({});
});

test.each([
  ['the connection is lost', 'lost'],
  ['the answer shows that nothing was saved', { data: { preferences: {} } }],
  ['the session is refused', { status: 401 }],
  ['the answer holds no choices', { data: { preferences: [] } }],
] as const)('a choice is kept for later when %s', async (_, answer) => {
  const server = keepChoices();
  await prefs().selectAccount(AN);
  const sync = startSync();
  await sync();
  server.answer('PATCH /me/preferences', answer);
  prefs().setSoundEnabled(false);
  expect(await sync()).toBe(false);
  expect(prefs().soundEnabled).toBe(false);

  server.answer('PATCH /me/preferences', server.keep);
  // The flush gets only a token, so it has to find the unsent choice by itself.
  await flushPendingAccountPreferences('token of an');
  expect(server.choices).toEqual({ soundEnabled: false });
});

test('an answer for the previous account changes neither the next account nor its record', async () => {
  const server = keepChoices();
  await prefs().selectAccount(AN);
  server.answer('GET /me/preferences', { data: { preferences: { soundEnabled: false } }, afterMs: 100 });
  // This sync is not aborted when the account changes, so it must notice the change by itself and
  // resolve to false.
  const running = startSync()();
  await prefs().selectAccount(BINH);
  await later(100);
  expect(await running).toBe(false);
  expect(prefs().soundEnabled).toBe(true);
  expect((await stored(BINH)).values).toEqual({});
});
