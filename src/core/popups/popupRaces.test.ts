/*
 * Stress test for the popup queue: each seed drives one random mix of alerts, prompts, reminders
 * and flows under fake timers and a fake device. The popups start without being awaited, so they
 * compete for the queue, while the counters in `bustle` record overlaps and promises still
 * pending. A closing phase keeps the app in front and answers each alert it finds, so whatever is
 * unfinished after that is stuck.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { PermissionAnswer } from '@/platform/types';
import { randomNumbers } from '../api/randomNumbers';
import { requestDevicePermission } from '../permissions/devicePermission';
import { showPermissionReminder } from '../permissions/permissionReminder';
import { queuePopup, waitForPopupDismissal } from './popupQueue';
import { acquirePopupSequence, isPopupSequenceActive, type PopupSequence } from './popupSequence';
import { showQueuedAlert } from './queuedAlert';

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => void jest.useRealTimers());

/** Alerts, prompts, reminders and whole flows at random, while the user answers, leaves the app and returns. */
async function bustle(seed: number) {
  const { upTo, oneOf } = randomNumbers(seed);
  const outcome = { unfinished: 0, overlaps: 0 };
  let open = 0;

  const card = async () => {
    open++;
    // Checked as a card opens. `open` already includes this card, so 2 means that another one is
    // still up.
    if (open > 1 || shownAlert()) outcome.overlaps++;
    await new Promise((close) => setTimeout(close, upTo(3_000)));
    open--;
    // Thrown after `open` has gone down: a failed popup counts as closed, and the queue must still
    // move on.
    if (oneOf(true, false, false)) throw new Error('a popup that fails');
  };
  const permission = async (popupSequence?: PopupSequence) => {
    const read = async (): Promise<PermissionAnswer> => {
      const status = oneOf('undetermined', 'denied', 'granted');
      return { status, granted: status === 'granted', canAskAgain: true };
    };
    const request = () => card().then(read);
    const shouldContinue = () => oneOf(true, true, false);
    await requestDevicePermission({ key: oneOf('camera', 'location'), read, request, popupSequence, shouldContinue });
  };
  const inTurn = (sequence?: PopupSequence) => queuePopup(card, sequence);
  const flow = async () => {
    const sequence = await acquirePopupSequence();
    try {
      // Each step gets the flow's own sequence. Without it, `queuePopup` would wait for
      // `finished`, which settles only at the release below, so the flow would wait for itself.
      for (let step = upTo(4); step > 0; step--) await oneOf(inTurn, permission)(sequence);
    } finally {
      await waitForPopupDismissal();
      sequence.release();
    }
  };
  const alert = () => showQueuedAlert('Tin mới', '', { cancelable: true, isCurrent: () => oneOf(true, true, false) });
  const reminder = async () => void (await showPermissionReminder('camera', 'Cần quyền máy ảnh', ''));

  const begin = async (popup: () => Promise<void>) => {
    outcome.unfinished++;
    // A popup that throws has ended too, so `unfinished` counts only promises that never settled.
    await popup().catch(() => {});
    outcome.unfinished--;
  };
  for (let step = 0; step < 60; step++) {
    void begin(oneOf(alert, flow, reminder, inTurn, permission));
    testDevice.set('appState', oneOf('active', 'active', 'background'));
    if (shownAlert() && oneOf(true, false)) pressAlert();
    await later(upTo(1_500));
  }
  testDevice.set('appState', 'active');
  for (let step = 0; step < 300; step++) {
    await later(1_000);
    if (shownAlert()) pressAlert();
  }
  return { ...outcome, isHeld: isPopupSequenceActive() };
}

test('in a hundred random runs, no two popups are open at once, and none waits forever', async () => {
  for (let seed = 1; seed <= 100; seed++) {
    // The seed is on both sides so that a failed comparison shows which run to repeat.
    expect({ seed, ...(await bustle(seed)) }).toEqual({ seed, unfinished: 0, overlaps: 0, isHeld: false });
  }
});
