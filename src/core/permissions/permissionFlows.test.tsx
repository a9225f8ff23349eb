/*
 * Runs the flows around a permission from start to end: the reminder, the trip to the settings and
 * back, and the stored state and blockers of the introduction. testDevice sets what the phone
 * reports, and the alert fake supplies the user's presses. The modules are loaded once, so their
 * memory and the clock carry over from one test to the next. The long wait after each test
 * therefore matters: without it, the cooldown of one reminder could silence the next.
 */
import { afterEach, beforeAll, beforeEach, expect, jest, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { showQueuedAlert } from '../popups/queuedAlert';
import {
  blockPermissionIntroduction,
  isPermissionIntroductionBlocked,
  subscribePermissionIntroductionBlockers,
} from './introductionBlockers';
import { readPermissionIntroState, rememberPermissionIntroState } from './introductionState';
import { ensureMicrophonePermission } from './microphone';
import { showPermissionReminder } from './permissionReminder';

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const onScreen = () => shownAlert()?.title ?? null;
const openedPages = () => testDevice.records('openedUrls');

beforeAll(() => {
  jest.useFakeTimers(); // one clock for all tests: cooldowns go on from test to test
});

beforeEach(() => testDevice.reset());

afterEach(async () => {
  await later(60_000); // ends every pause and cooldown
  expect(onScreen()).toBeNull();
});

test('a blocked microphone: the settings help, and the call goes on when the user comes back', async () => {
  testDevice.set('microphonePermission', 'denied');
  const call = ensureMicrophonePermission();
  await later(400); // the system is asked first, and shows nothing
  expect(onScreen()).toBe('Cần quyền microphone');
  pressAlert('Mở Cài đặt');
  await later(0);
  expect(openedPages()).toEqual(['settings:app']);

  testDevice.set('appState', 'background');
  // The flow needs to see the background before it accepts a return, and 30 s is well within its
  // limit of 5 minutes.
  await later(30_000);
  testDevice.set('microphonePermission', 'granted');
  testDevice.set('appState', 'active');
  expect(await call).toBe(true);
});

test('a call does not begin if the user gives it up while they are in the settings', async () => {
  testDevice.set('microphonePermission', 'denied');
  const screen = new AbortController();
  const call = ensureMicrophonePermission({ signal: screen.signal, shouldContinue: () => true });
  await later(0);
  pressAlert('Mở Cài đặt');
  await later(0);
  testDevice.set('appState', 'background');
  // The abort cancels the wait for the return, so the call is answered while the app is still in
  // the background.
  screen.abort();
  expect(await call).toBe(false);

  testDevice.set('appState', 'active');
  await later(60_000);
  const forgotten = ensureMicrophonePermission();
  await later(0);
  pressAlert('Mở Cài đặt');
  // The app stays active, which does not count as a return after the settings were opened. Only
  // the 300 s timer ends the wait.
  await later(300_000); // the app never went into the background
  expect(await forgotten).toBe(false);
});

test('a press on "Mở Cài đặt" opens the settings even if the call has ended', async () => {
  testDevice.set('microphonePermission', 'denied');
  const theCall = new AbortController();
  const call = ensureMicrophonePermission({ signal: theCall.signal, shouldContinue: () => true });
  await later(0);
  // No dismissOn signal was given, so the reminder outlives the call. The press still counts, but
  // the flow is no longer current and yields false.
  theCall.abort();
  pressAlert('Mở Cài đặt');
  expect(await call).toBe(false);
  expect(openedPages()).toEqual(['settings:app']);
});

test('two screens share one reminder, and after any answer it is not shown for 30 s', async () => {
  const remind = (onOpenSettings?: () => void) =>
    showPermissionReminder('camera', 'Cần quyền máy ảnh', 'Bật trong Cài đặt.', () => true, { onOpenSettings });
  const opening = [jest.fn(), jest.fn()];
  const both = opening.map(remind);
  await later(0);
  pressAlert('Mở Cài đặt');
  expect(await Promise.all(both)).toEqual([true, true]);
  // Each caller has to hear that the settings open, because each starts its own wait for the
  // return; the page itself opens once.
  expect(opening.map((listener) => listener.mock.calls.length)).toEqual([1, 1]);
  expect(openedPages()).toHaveLength(1);

  await later(29_000);
  // Awaited without moving the clock: the refusal must come at once, not after the cooldown.
  expect(await remind()).toBe(false);
  await later(1_000);
  const again = remind();
  await later(0);
  pressAlert(); // a tap beside the alert
  await later(50);
  expect(await again).toBe(false);
});

test.each([
  ['granted while it waited', { status: 'granted', canAskAgain: true }, true],
  ['that the system still asks for', { status: 'denied', canAskAgain: true }, false],
  ['that cannot be read', null, false],
] as const)('no reminder about a permission %s', async (_, state, answer) => {
  void showQueuedAlert('Đang mở');
  await later(0);
  const readPermission = async () => state;
  const reminder = showPermissionReminder('location', 'Cần quyền vị trí', '', () => true, { readPermission });
  // The reminder was requested while the other alert was open, so it reads the permission when its
  // turn comes and does not open in any of these cases.
  pressAlert('Đóng');
  // If the reminder did open, it would wait for a press; the race then gives undefined and fails
  // the test instead of hanging it.
  expect(await Promise.race([reminder, later(1_000)])).toBe(answer);
});

test('the introduction is due again after a sign-out, and old answers still count', async () => {
  await storage.set('@zuvo/permission_introduction_v2/driver', 'dismissed');
  testDevice.set('storageReads', 'hang');
  const slow = readPermissionIntroState('driver');
  // Reading gives up after 1.5 s and returns null, but does not keep that null. The next read asks
  // the storage again and takes the old "dismissed" as "seen".
  await later(1_500);
  expect(await slow).toBeNull();
  testDevice.set('storageReads', undefined);
  expect(await readPermissionIntroState('driver')).toBe('seen');

  testDevice.set('storageWrites', 'fail');
  await rememberPermissionIntroState('driver', 'signed-out');
  // The storage still holds "dismissed"; the new state comes from memory, which is set before the
  // write is tried.
  expect(await readPermissionIntroState('driver')).toBe('signed-out');
  testDevice.set('storageWrites', undefined);
  // Writes run one after another, so this also shows that a failed write does not stop the later
  // ones.
  await rememberPermissionIntroState('rider', 'registration-pending');
  expect(await storage.get('@zuvo/permission_introduction_v1/rider')).toBe('registration-pending');
});

test('the introduction stays blocked between two modals', async () => {
  const changes = jest.fn();
  const unsubscribe = subscribePermissionIntroductionBlockers(changes);
  const closeFirst = blockPermissionIntroduction();
  closeFirst();
  // A second call of the same release function does nothing; otherwise it would add a fifth
  // notification.
  closeFirst();
  // The first block ends 350 ms after its release, so the second one begins 1 ms before that and
  // leaves no gap.
  await later(349);
  const closeSecond = blockPermissionIntroduction();
  await later(1_000);
  expect(isPermissionIntroductionBlocked()).toBe(true);
  closeSecond();
  await later(350);
  expect(isPermissionIntroductionBlocked()).toBe(false);
  // Two blocks came and two went: at 0, 349, 350 and 1,699 ms.
  expect(changes).toHaveBeenCalledTimes(4);
  unsubscribe();
});
