import { useLayoutEffect } from 'react';
import type { GestureResponderEvent, NativeTouchEvent } from 'react-native';
import { markPressPause } from './pressMark';

/** About as long as it takes to see what has changed. */
export const PRESS_PAUSE_MS = 350;
/** Slow hands tap twice within this time, on one spot. */
const DOUBLE_TAP_MS = 500;
const SPOT_RADIUS = 48;
/** From the finger's coming down until what it turns has turned. */
const LONGEST_TAP_MS = 1_000;
const LONGEST_HANG_MS = 5_000;

interface Touch {
  x: number;
  y: number;
  /** It pressed the way back. */
  goesBack: boolean;
}

let lastTouch: Touch | undefined; // none older than a double tap
let forgetting: ReturnType<typeof setTimeout> | undefined;

// Moments of `performance.now()`.
let pausedUntil = 0;
let pausedSpot: { x: number; y: number; until: number } | null = null;
let refusalCountsUntil = 0;

export const arePressesPaused = () => performance.now() < pausedUntil;

/**
 * Something has come up under the finger, or gone away from it. Where a touch has just done that, the second tap must not
 * answer what nobody has seen yet: for a moment no touch presses anything near it. The user goes on elsewhere. What comes
 * without a touch pauses presses everywhere, and `everywhere` is for what must not be pressed by chance.
 * Scrolling, keys, the back button and screen readers always go on.
 */
export function pausePresses(everywhere = lastTouch === undefined): void {
  const now = performance.now();
  if (everywhere) pausedUntil = now + PRESS_PAUSE_MS;
  if (lastTouch) {
    pausedSpot = { x: lastTouch.x, y: lastTouch.y, until: now + DOUBLE_TAP_MS };
    forgetLastTouchLater();
  }
  markPressPause(pausedUntil, pausedSpot);
}

function forgetLastTouchLater() {
  clearTimeout(forgetting);
  forgetting = setTimeout(() => {
    lastTouch = undefined;
  }, DOUBLE_TAP_MS);
}

/** The app's root asks at the beginning of each touch, also of those in modals, and keeps a refused one to itself. */
export function refusesTouch({ nativeEvent }: GestureResponderEvent): boolean {
  const [{ pageX, pageY }] = nativeEvent.changedTouches;
  const madeAt = momentOf(nativeEvent);
  if (madeAt < pausedUntil) return true;
  return (
    pausedSpot !== null &&
    madeAt < pausedSpot.until &&
    Math.hypot(pageX - pausedSpot.x, pageY - pausedSpot.y) < SPOT_RADIUS
  );
}

/** When the finger came down: a phone whose screen has hung tells of it later. A time that cannot be right counts as now. */
function momentOf({ timestamp }: NativeTouchEvent): number {
  const now = performance.now();
  const isCredible = timestamp <= now && timestamp > now - LONGEST_HANG_MS;
  return isCredible ? timestamp : now;
}

/** The app's root tells of each touch. */
export function noteTouch(event: GestureResponderEvent): void {
  const isRefused = refusesTouch(event);
  refusalCountsUntil = isRefused ? performance.now() + LONGEST_TAP_MS : 0;
  if (isRefused) return;
  const [{ pageX: x, pageY: y }] = event.nativeEvent.changedTouches;
  lastTouch = { x, y, goesBack: false };
  pausedSpot = null;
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
