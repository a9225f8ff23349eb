import { useLayoutEffect } from 'react';
import type { GestureResponderEvent, ViewProps } from 'react-native';
import { coverPresses } from './pressCover';
import { SOS_ID } from './sosId';

/** About the time it takes to notice a change, and the longest time between the two taps of a slow double tap. */
export const PRESS_PAUSE_MS = 500;
/** Distances from the last touch, in dp. */
const NEAR = 48;
export const EVERYWHERE = 10_000;

let lastTouch = { x: 0, y: 0 };
let pauses: { x: number; y: number; radius: number; until: number }[] = [];

/**
 * People often tap twice, and the second tap must not press what the first one has opened or uncovered. So for half a
 * second after such a change, touches near the last one are refused. `EVERYWHERE` refuses all touches, for things that
 * must never be pressed by accident. SOS is never refused.
 */
export function pausePresses(radius = NEAR): void {
  const now = performance.now();
  pauses = [...pauses.filter(({ until }) => now < until), { ...lastTouch, radius, until: now + PRESS_PAUSE_MS }];
  coverPresses(lastTouch, radius, PRESS_PAUSE_MS);
}

/** Pauses presses when something appears, changes (`shown`) or disappears. `false`: nothing is shown. */
export function usePressPause(shown: string | boolean = true, radius?: number): void {
  useLayoutEffect(() => {
    if (shown === false) return;
    pausePresses(radius);
    return () => pausePresses(radius);
  }, [shown, radius]);
}

/** For the app's root. It refuses touches while presses are paused, even those in modals. */
export const refusingTouches = {
  onStartShouldSetResponderCapture(touch: GestureResponderEvent) {
    noteTouch(touch);
    return isRefused(touch);
  },
  onPointerDown: noteTouch, // In browsers, modals lie outside the root, and only this event reaches it from there.
} satisfies ViewProps;

function noteTouch({ nativeEvent }: { nativeEvent: { pageX: number; pageY: number } }): void {
  lastTouch = { x: nativeEvent.pageX, y: nativeEvent.pageY };
}

function isRefused({ nativeEvent: { pageX, pageY }, target }: GestureResponderEvent): boolean {
  if ((target as { id?: string } | null)?.id === SOS_ID) return false;
  const now = performance.now();
  return pauses.some(({ x, y, radius, until }) => now < until && Math.hypot(pageX - x, pageY - y) < radius);
}
