/*
 * Checks when the permission broker opens the system prompt and when it only reports the present
 * state. Permission plays the phone and its user, startApp loads the broker with empty memory, and
 * answered moves the fake clock past the user's answer. Storage and the popup queue are the same
 * objects at each start, so a refusal outlives a restart, and a popup opened by a test holds back
 * the broker's prompts. The prompt counter matters as much as the answer, because the answer alone
 * does not tell whether the user was asked.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import * as storage from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import type { PermissionAnswer } from '@/platform/types';
import * as popupQueue from '../popups/popupQueue';
import { acquirePopupSequence } from '../popups/popupSequence';
import { showQueuedAlert } from '../popups/queuedAlert';
import type { DevicePermissionRequest } from './devicePermission';
import { showPermissionReminder } from './permissionReminder';

const UNDETERMINED: PermissionAnswer = { status: 'undetermined', granted: false, canAskAgain: true };
const DENIED: PermissionAnswer = { status: 'denied', granted: false, canAskAgain: true };
const BLOCKED: PermissionAnswer = { ...DENIED, canAskAgain: false };
const GRANTED: PermissionAnswer = { status: 'granted', granted: true, canAskAgain: true };

/**
 * The async form also runs promise callbacks between timers; the broker awaits several reads
 * before it prompts.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

/** A permission of the phone, and a user who takes a second to answer its prompt. */
class Permission {
  prompts = 0;
  state: PermissionAnswer;
  choice: PermissionAnswer;

  constructor(state = UNDETERMINED, choice = DENIED) {
    this.state = state;
    this.choice = choice;
  }

  /**
   * Arrow functions, because startApp takes read and request off the object; as plain methods they
   * would lose `this`.
   */
  read = async () => this.state;
  request = async () => {
    this.prompts++;
    await new Promise<void>((answer) => setTimeout(answer, 1_000));
    this.state = this.choice;
    return this.state;
  };
}

type Ask = (permission: Permission, options?: Partial<DevicePermissionRequest>) => Promise<PermissionAnswer | null>;

/** The app after a fresh start: its memory is empty, the phone's storage is as it was. */
function startApp(): Ask {
  let broker = {} as typeof import('./devicePermission');
  jest.isolateModules(() => {
    // doMock is not hoisted, so it can use the imports above. It must come before the require, or
    // the broker would load its own storage and queue.
    jest.doMock('@/platform/storage', () => storage);
    jest.doMock('../popups/popupQueue', () => popupQueue);
    broker = require('./devicePermission');
  });
  return ({ read, request }, options) => broker.requestDevicePermission({ key: 'camera', read, request, ...options });
}

/** Asks, and lets the user answer. */
async function answered(question: Promise<PermissionAnswer | null>): Promise<PermissionAnswer | null> {
  // The question is already running here. The clock has to move before the await, or the user's 1
  // s timer would never fire.
  await later(1_500);
  return question;
}

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 5, 1) });
  testDevice.reset();
});

afterEach(async () => {
  await later(1_000);
  expect(shownAlert()).toBeNull();
});

test('a refused prompt stays away for 30 s, also when the app is started anew', async () => {
  const camera = new Permission();
  expect(await answered(startApp()(camera))).toBe(DENIED);
  expect(camera.prompts).toBe(1);

  const ask = startApp();
  // The refusal came at 1 s and the clock stands at 1.5 s, so the next question falls at 26.5 s,
  // still within the 30 s.
  await later(25_000);
  expect(await answered(ask(camera))).toBe(DENIED);
  expect(camera.prompts).toBe(1);

  camera.choice = GRANTED;
  // That question took 1.5 s more, so this one comes at 33 s, 32 s after the refusal.
  await later(5_000);
  expect(await answered(ask(camera))).toBe(GRANTED);
  expect(camera.prompts).toBe(2);

  camera.state = UNDETERMINED; // taken back in the settings: the old refusal is forgotten
  await answered(ask(camera));
  expect(camera.prompts).toBe(3);
});

test('two screens share one prompt; a screen that was left gets no answer, and if both were left, no prompt opens', async () => {
  const ask = startApp();
  const camera = new Permission(UNDETERMINED, GRANTED);
  let isOpen = true;
  const left = ask(camera, { shouldContinue: () => isOpen });
  const stayed = ask(camera);
  // The broker has not looked yet, as it starts in a later microtask. The second caller alone
  // keeps the prompt wanted.
  isOpen = false;
  expect(await answered(stayed)).toBe(GRANTED);
  expect(await left).toBeNull();
  expect(camera.prompts).toBe(1);

  const microphone = new Permission();
  isOpen = true;
  void showQueuedAlert('Đang mở');
  await later(0);
  const both = [1, 2].map(() => ask(microphone, { key: 'microphone', shouldContinue: () => isOpen }));
  // Both callers still want the answer during the first look, so their shared request really waits
  // behind the open alert. It is dropped only when its turn comes.
  await later(5_000);
  isOpen = false;
  pressAlert('Đóng');
  await later(2_000);
  expect(await Promise.all(both)).toEqual([null, null]);
  expect(microphone.prompts).toBe(0);
});

test('the app itself asks once, never after a refusal; a press of the user may ask again', async () => {
  const ask = startApp();
  const location = new Permission();
  const byItself = { key: 'location', automatic: true } as const;
  await answered(ask(location, byItself));
  // Undetermined again and past the cooldown, so only the memory of this run can stop the second
  // automatic request.
  location.state = UNDETERMINED;
  await later(60_000);
  await answered(ask(location, byItself));
  expect(location.prompts).toBe(1);

  location.state = DENIED;
  // A new run has no such memory; here the status "denied" stops the request.
  await answered(startApp()(location, byItself));
  expect(location.prompts).toBe(1);
  // The press joins the pending automatic request, and one waiting caller that is not automatic is
  // enough to allow the prompt.
  const together = [ask(location, byItself), ask(location, { key: 'location' })];
  await later(2_000);
  expect(await Promise.all(together)).toEqual([DENIED, DENIED]);
  expect(location.prompts).toBe(2);
});

test('if the user closed the prompt without an answer, only a press opens it again', async () => {
  const ask = startApp();
  const camera = new Permission(UNDETERMINED, BLOCKED); // what the phone reports after the prompt was closed
  await answered(ask(camera));
  await later(30_000);
  // The cooldown is over, but BLOCKED also has the status "denied", which rules out an automatic
  // prompt.
  await answered(ask(camera, { automatic: true }));
  expect(camera.prompts).toBe(1);
  camera.choice = GRANTED;
  expect(await answered(ask(camera))).toBe(GRANTED);
});

test('a blocked permission is requested once per run, and the reminder of the settings may follow at once', async () => {
  const ask = startApp();
  const camera = new Permission(BLOCKED, BLOCKED);
  const remind = () =>
    showPermissionReminder('camera', '', 'Bật quyền camera', () => true, { readPermission: camera.read });
  for (const press of [1, 2]) {
    // The first press spends the only retry of this run. It ends blocked as it began, so no
    // dismissal is recorded; the second press just reads the state.
    expect(await answered(ask(camera))).toBe(BLOCKED);
    void remind();
    await later(100);
    expect([press, shownAlert()?.message]).toEqual([press, 'Bật quyền camera']);
    pressAlert('Để sau');
    await later(30_000);
  }
  expect(camera.prompts).toBe(1);

  // This key gets no retry, since it can only be allowed in the settings.
  const background = new Permission(BLOCKED);
  await answered(ask(background, { key: 'backgroundLocation' }));
  expect(background.prompts).toBe(0);
});

test('a broken prompt counts as refused', async () => {
  const ask = startApp();
  const broken = new Permission();
  broken.request = async () => {
    throw new Error('no activity');
  };
  await expect(ask(broken)).rejects.toThrow('no activity');
  // A new object, but the same key: the failed request recorded a dismissal for "camera", so the
  // cooldown applies to this one too.
  const retried = new Permission();
  await answered(ask(retried));
  expect(retried.prompts).toBe(0);
});

test('a flow that holds the popups gets its own prompt; others come after it', async () => {
  const ask = startApp();
  const popupSequence = await acquirePopupSequence();
  const location = new Permission();
  void ask(location, { key: 'location' });
  await later(5_000);
  expect(location.prompts).toBe(0);

  location.choice = GRANTED;
  // A request with another popup sequence does not join the waiting one; it starts its own, which
  // may run while the sequence is held.
  expect(await answered(ask(location, { key: 'location', popupSequence }))).toBe(GRANTED);
  expect(location.prompts).toBe(1);
  popupSequence.release();
  // The first request now gets its turn, looks again, finds the permission granted and opens
  // nothing.
  await later(2_000);
  expect(location.prompts).toBe(1);
});
