import { useMemo } from 'react';
import type { MapTouch } from '@/platform/map';

const DRAG_PX = 6;
const DOUBLE_TAP_PX = 24;
const DOUBLE_TAP_MS = 280;

type Point = { x: number; y: number };
const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/**
 * Calls `release` when the user touches the map in a way that should stop it from following the vehicle: a drag, a
 * second finger or a double tap, but not a single tap.
 */
export function releaseNavigationCamera(release: () => void): (touch: MapTouch) => void {
  let start: Point | null = null;
  let lastTap: (Point & { at: number }) | null = null;

  return ({ phase, x, y, fingers }) => {
    const touch = { x, y };
    switch (phase) {
      case 'start':
        if (fingers > 1) release();
        else start = touch;
        return;
      case 'move':
        if (start && distance(start, touch) >= DRAG_PX) release();
        return;
      case 'end': {
        const from = start;
        start = null;
        if (!from) return;
        if (distance(from, touch) >= DRAG_PX) return release();
        const at = performance.now();
        const isDouble = lastTap && at - lastTap.at <= DOUBLE_TAP_MS && distance(lastTap, touch) <= DOUBLE_TAP_PX;
        lastTap = { ...touch, at };
        if (isDouble) release();
        return;
      }
      case 'cancel':
        start = null;
        lastTap = null;
    }
  };
}

/** The touch handler for one navigation phase; undefined while there is none. */
export function useNavigationRelease(phaseKey: string | null, release: () => void) {
  return useMemo(() => (phaseKey === null ? undefined : releaseNavigationCamera(release)), [phaseKey, release]);
}
