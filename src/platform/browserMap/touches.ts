import type { MapTouch } from '../map';
import type { Unsubscribe } from '../types';

/** Reports fingers, a pressed mouse button and the wheel before the map handles them. */
export function watchTouches(element: HTMLElement, onTouch: (touch: MapTouch) => void): Unsubscribe {
  const fingers = new Set<number>();
  const stop = new AbortController();
  const capture = { capture: true, passive: true, signal: stop.signal };
  const report = (phase: MapTouch['phase'], event: MouseEvent, count: number) =>
    onTouch({ phase, x: event.pageX, y: event.pageY, fingers: count });

  element.addEventListener(
    'pointerdown',
    (event) => {
      fingers.add(event.pointerId);
      report('start', event, fingers.size);
    },
    capture,
  );
  // A drag may leave the map, so the rest of it is followed in the whole window.
  window.addEventListener(
    'pointermove',
    (event) => fingers.has(event.pointerId) && report('move', event, fingers.size),
    capture,
  );
  for (const [type, phase] of [
    ['pointerup', 'end'],
    ['pointercancel', 'cancel'],
  ] as const) {
    window.addEventListener(
      type,
      (event) => fingers.delete(event.pointerId) && report(phase, event, fingers.size),
      capture,
    );
  }
  // The wheel counts as two fingers, because it zooms.
  element.addEventListener(
    'wheel',
    (event) => {
      report('start', event, 2);
      report('end', event, 0);
    },
    capture,
  );
  return () => stop.abort();
}
