import { useLayoutEffect } from 'react';
import type { GestureResponderEvent, ViewProps } from 'react-native';
import { coverPresses } from './pressCover';
import { SOS_ID } from './sosId';

/** About as long as it takes to see what has changed, and the longest time between two taps of slow hands. */
export const PRESS_PAUSE_MS = 500;
/** Radii around the last touch, in dp. */
const NEAR = 48;
export const EVERYWHERE = 10_000;

let lastTouch = { x: 0, y: 0 };
let pauses: { x: number; y: number; radius: number; until: number }[] = [];

/**
 * People tap twice, and the second tap must not press what the first one has brought up or uncovered. So for half a second
 * after such a change, touches near the last one are refused. `EVERYWHERE` is for what must not be pressed by chance,
 * wherever the finger was before. SOS is never refused.
 */
export function pausePresses(radius = NEAR): void {
  const now = performance.now();
  pauses = [...pauses.filter(({ until }) => now < until), { ...lastTouch, radius, until: now + PRESS_PAUSE_MS }];
  coverPresses(lastTouch, radius, PRESS_PAUSE_MS);
}

/** Pauses presses when this comes up, when what it shows changes, and when it goes. `false`: nothing is shown. */
export function usePressPause(shown: string | boolean = true, radius?: number): void {
  useLayoutEffect(() => {
    if (shown === false) return;
    pausePresses(radius);
    return () => pausePresses(radius);
  }, [shown, radius]);
}

/** For the app's root: it keeps refused touches to itself, also those in modals. */
export const refusingTouches = {
  onStartShouldSetResponderCapture(touch: GestureResponderEvent) {
    noteTouch(touch);
    return isRefused(touch);
  },
  onPointerDown: noteTouch, // browsers' modals lie outside the root: only this hears touches there
} satisfies ViewProps;

function noteTouch({ nativeEvent }: { nativeEvent: { pageX: number; pageY: number } }): void {
  lastTouch = { x: nativeEvent.pageX, y: nativeEvent.pageY };
}

function isRefused({ nativeEvent: { pageX, pageY }, target }: GestureResponderEvent): boolean {
  if ((target as { id?: string } | null)?.id === SOS_ID) return false;
  const now = performance.now();
  return pauses.some(({ x, y, radius, until }) => now < until && Math.hypot(pageX - x, pageY - y) < radius);
}
