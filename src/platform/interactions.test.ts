/*
 * Checks when delayed work runs, with fake timers and hand-made transition events. Both tests end
 * with no screen still arriving, which matters because the module keeps its state between them.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { afterInteractions, transitionListeners } from './interactions.ts';

const FRAME_MS = 16;
const arriving = { target: 'Chat-1', data: { closing: false } };
const leaving = { target: 'Home-1', data: { closing: true } };

beforeEach(() => {
  // Comes first, so that the two frame functions below pick up the fake timers.
  jest.useFakeTimers();
  Object.assign(globalThis, {
    requestAnimationFrame: (run: () => void) => setTimeout(run, FRAME_MS),
    cancelAnimationFrame: clearTimeout,
  });
});

test('heavy work waits until the transition to the new screen is over', () => {
  const run = jest.fn();
  afterInteractions(run); // The screen calls this before the phone reports the transition.
  transitionListeners.transitionStart(leaving);
  transitionListeners.transitionStart(arriving);
  // After one frame the work finds a screen arriving and is set aside; 350 ms is still below the
  // limit of 1,000.
  jest.advanceTimersByTime(350);
  expect(run).not.toHaveBeenCalled();
  transitionListeners.transitionEnd(leaving);
  transitionListeners.transitionEnd(arriving);
  // The end of the transition only asks for a new frame, so nothing runs in the same call.
  expect(run).not.toHaveBeenCalled();
  jest.advanceTimersByTime(FRAME_MS + 1);
  expect(run).toHaveBeenCalledTimes(1);
});

test('work runs although the end of a transition is never reported, and does not run once cancelled', () => {
  const run = jest.fn();
  const cancelled = jest.fn();
  transitionListeners.transitionStart(arriving);
  afterInteractions(run);
  const cancel = afterInteractions(cancelled);
  // Both pieces are now set aside, so `cancel` has to take one out of the waiting set.
  jest.advanceTimersByTime(500);
  cancel();
  // At 1,000 ms the limit counts the screen as arrived, and the remaining work runs a frame later.
  jest.advanceTimersByTime(1_000);
  expect(run).toHaveBeenCalledTimes(1);
  expect(cancelled).not.toHaveBeenCalled();
});
