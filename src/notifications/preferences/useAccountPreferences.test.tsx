/*
 * Mounts the hook with a stored session and drives it through the store, the app state and the
 * socket. The tests then compare the exact requests, because the hook decides when to send and
 * when to stay silent.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { renderHook } from '@testing-library/react-native';
import type { Socket } from 'socket.io-client';
import { holdSocket } from '@/core/api/socket';
import { testSocket } from '@/core/api/testSocket';
import { useAuthStore } from '@/core/session/authStore';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { useNotificationPrefsStore } from './notificationPrefsStore';
import { selectPreferenceAccount } from './selectPreferenceAccount';
import { keepChoices } from './testPreferences';
import { useAccountPreferences } from './useAccountPreferences';

const READ = 'GET /me/preferences';
const SAVE = 'PATCH /me/preferences';

const prefs = () => useNotificationPrefsStore.getState();
const later = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

let server: ReturnType<typeof keepChoices>;

/** The app as it starts with a stored session. */
async function startSignedIn(id: string) {
  // Not awaited: the hook itself must wait for this selection, since its own selection carries no
  // right to the old choices.
  selectPreferenceAccount({ id, role: 'rider' }, true);
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id, role: 'rider', phone: '0901234567' } });
  const app = await renderHook(useAccountPreferences);
  await later(10);
  return app;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  holdSocket(testSocket as unknown as Socket, 'token');
  server = keepChoices();
});
afterEach(() => void jest.useRealTimers());

test('the restored account takes over the old choices of the phone, and they are sent to the server', async () => {
  await storage.set('kivra_notification_prefs_v1', '{"soundEnabled":false}');
  await startSignedIn('an');
  expect(prefs().soundEnabled).toBe(false);
  expect(server.requests.at(-1)?.body).toEqual({ preferences: { soundEnabled: false }, onlyIfUnset: true });
});

test('a choice is sent after a short pause; if the user has left the app by then, it is sent on the return', async () => {
  await startSignedIn('binh');
  prefs().setSoundEnabled(false);
  // The second change comes at 200 ms and restarts the 300 ms pause, so one request leaves at 500
  // ms with both choices.
  await later(200);
  prefs().setSoundEnabled(true);
  prefs().setVibrateOnOffer(false);
  await later(300);
  expect(server.requests.slice(1).map(({ body }) => body)).toEqual([
    { preferences: { soundEnabled: true, vibrateOnOffer: false }, onlyIfUnset: false },
  ]);

  prefs().setSoundEnabled(false);
  // Leaving the app clears the running timer. The return does not resume it but starts a full
  // synchronisation, hence a GET before the PATCH.
  testDevice.set('appState', 'background');
  await later(60_000);
  expect(server.calls()).toEqual([READ, SAVE]);
  testDevice.set('appState', 'active');
  await later();
  expect(server.calls()).toEqual([READ, SAVE, READ, SAVE]);
});

test('a choice that could not be sent is sent after the next connection; nothing is sent after the sign-out', async () => {
  const app = await startSignedIn('chi');
  // The answers are used in turn: the first PATCH is lost and the next one is kept.
  server.answer(SAVE, 'lost', server.keep);
  prefs().setSoundEnabled(false);
  await later(300);
  testSocket.emit('connect');
  await later();
  expect(server.calls()).toEqual([READ, SAVE, SAVE]);

  prefs().setSoundEnabled(true);
  // Unmounting within the pause clears the timer and removes the socket listener, so neither the
  // wait nor the later connection may send anything.
  await app.unmount();
  await later(60_000);
  testSocket.emit('connect');
  await later();
  expect(server.calls()).toHaveLength(3);
});
