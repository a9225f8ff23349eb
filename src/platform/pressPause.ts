import { useLayoutEffect } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { markPressPause } from './pressMark';

/** About as long as it takes to see what has changed. */
export const PRESS_PAUSE_MS = 350;
/** Slow hands tap twice within this time, on one spot. */
const DOUBLE_TAP_MS = 500;
const SPOT_RADIUS = 48;
/** From the finger's coming down until what it turns has turned. */
const LONGEST_TAP_MS = 1_000;

interface Touch {
  x: number;
  y: number;
  /** What lay under the finger has changed since. */
  outdated: boolean;
  /** It pressed the way back. */
  goesBack: boolean;
}

let pause: ReturnType<typeof setTimeout> | undefined;
let lastTouch: Touch | undefined; // none older than a double tap
let forgetting: ReturnType<typeof setTimeout> | undefined;
let refusalCountsUntil = 0;

export const arePressesPaused = () => pause !== undefined;
const outdatedTouch = () => (lastTouch?.outdated ? lastTouch : null);

/**
 * Something has come up under the finger, or gone away from it. Where a touch has just done that, the second tap must not
 * answer what nobody has seen yet: for a moment no touch presses anything near it. The user goes on elsewhere. What comes
 * without a touch pauses presses everywhere, and `everywhere` is for what must not be pressed by chance.
 * Scrolling, keys, the back button and screen readers always go on.
 */
export function pausePresses(everywhere = lastTouch === undefined): void {
  if (lastTouch) {
    lastTouch.outdated = true;
    forgetLastTouchLater();
  }
  if (everywhere) {
    clearTimeout(pause);
    pause = setTimeout(() => {
      pause = undefined;
      markPressPause(false, outdatedTouch());
    }, PRESS_PAUSE_MS);
  }
  markPressPause(arePressesPaused(), outdatedTouch());
}

function forgetLastTouchLater() {
  clearTimeout(forgetting);
  forgetting = setTimeout(() => {
    lastTouch = undefined;
    markPressPause(arePressesPaused(), null);
  }, DOUBLE_TAP_MS);
}

/** The app's root asks at the beginning of each touch, also of those in modals, and keeps a refused one to itself. */
export function refusesTouch({ nativeEvent }: GestureResponderEvent): boolean {
  const outdated = outdatedTouch();
  const [{ pageX, pageY }] = nativeEvent.changedTouches;
  return arePressesPaused() || (outdated !== null && Math.hypot(pageX - outdated.x, pageY - outdated.y) < SPOT_RADIUS);
}

/** The app's root tells of each touch. */
export function noteTouch(event: GestureResponderEvent): void {
  const isRefused = refusesTouch(event);
  refusalCountsUntil = isRefused ? performance.now() + LONGEST_TAP_MS : 0;
  if (isRefused) return;
  const [{ pageX: x, pageY: y }] = event.nativeEvent.changedTouches;
  lastTouch = { x, y, outdated: false, goesBack: false };
  forgetLastTouchLater();
}

/** Whether a refused touch has just ended. The phone's own switches have turned by it, and are to be set back. */
export const wasTouchRefused = (): boolean => performance.now() < refusalCountsUntil;

/** The way back was pressed. */
export function noteWayBack(): void {
  if (lastTouch) lastTouch.goesBack = true;
}

/** Another page is there. Who goes back twice leaves two pages. */
export function pausePressesOfPage(): void {
  if (!lastTouch?.goesBack) pausePresses();
}

/** Pauses presses when this comes up, when what it shows changes, and when it goes. `false`: nothing is shown. */
export function usePressPause(shown: string | boolean = true, everywhere?: true): void {
  useLayoutEffect(() => {
    if (shown === false) return;
    pausePresses(everywhere);
    return () => pausePresses();
  }, [shown, everywhere]);
}
