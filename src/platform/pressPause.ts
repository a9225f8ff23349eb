import { useLayoutEffect } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { markPressPause } from './pressMark';

/** About as long as it takes to see what has changed. */
export const PRESS_PAUSE_MS = 350;
/** Slow hands tap twice within this time, on one spot. */
const DOUBLE_TAP_MS = 600;
const SPOT_RADIUS = 30;

interface Touch {
  x: number;
  y: number;
  /** What lay under the finger has changed since. */
  outdated: boolean;
}

let pause: ReturnType<typeof setTimeout> | undefined;
let lastTouch: Touch | undefined; // none older than a double tap

export const arePressesPaused = () => pause !== undefined;
const outdatedTouch = () => (lastTouch?.outdated ? lastTouch : null);

/**
 * Something has come up under the finger, or gone away from it. For a moment no touch presses anything, and a little
 * longer none where the last one was: the second tap on what was there must not answer what nobody has seen yet.
 * Scrolling, keys, the back button and screen readers go on.
 */
export function pausePresses(): void {
  if (lastTouch) lastTouch.outdated = true;
  clearTimeout(pause);
  pause = setTimeout(() => {
    pause = undefined;
    markPressPause(false, outdatedTouch());
  }, PRESS_PAUSE_MS);
  markPressPause(true, outdatedTouch());
}

/** The app's root asks at the beginning of each touch, also of those in modals, and keeps a refused one to itself. */
export function refusesTouch({ nativeEvent }: GestureResponderEvent): boolean {
  const outdated = outdatedTouch();
  const [{ pageX, pageY }] = nativeEvent.changedTouches;
  return arePressesPaused() || (outdated !== null && Math.hypot(pageX - outdated.x, pageY - outdated.y) < SPOT_RADIUS);
}

/** The app's root tells of each touch. */
export function noteTouch(event: GestureResponderEvent): void {
  if (refusesTouch(event)) return;
  const [{ pageX: x, pageY: y }] = event.nativeEvent.changedTouches;
  const touch = { x, y, outdated: false };
  lastTouch = touch;
  setTimeout(() => {
    if (lastTouch !== touch) return;
    lastTouch = undefined;
    markPressPause(arePressesPaused(), null);
  }, DOUBLE_TAP_MS);
}

/** Pauses presses when this comes up, when what it shows changes, and when it goes. `false`: nothing is shown. */
export function usePressPause(shown: string | boolean = true): void {
  useLayoutEffect(() => {
    if (shown === false) return;
    pausePresses();
    return pausePresses;
  }, [shown]);
}
