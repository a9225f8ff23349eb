/*
 * Projects the position to screen pixels and compares it with the middle of the area between the
 * insets. A check runs when an input changes and when the camera settles, and none runs to its end
 * while the camera moves. Since `project` is asynchronous, every check takes a number, and a move,
 * a newer check or an unmount makes older numbers invalid.
 */
import { type RefObject, useCallback, useEffect, useMemo, useRef } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { MapHandle } from '@/platform/map';
import type { MapFrame } from './mapCamera';

const TOLERANCE_PX = 24;
const TOLERANCE_FRACTION = 0.05;

interface Options extends MapFrame {
  canvas: RefObject<MapHandle | null>;
  location: LatLng | null | undefined;
  enabled: boolean;
  onChange?: (isCentered: boolean) => void;
}

/** Reports whether a position is in the middle of the visible map, each time the answer changes. */
export function useMapLocationCentered({ canvas, location, enabled, onChange, ...frame }: Options) {
  const { width, height, insetTop, insetBottom } = frame;
  const { lat, lng } = location ?? {};
  const isMoving = useRef(false);
  const reported = useRef<boolean>(undefined);
  const newestCheck = useRef(0); // answers of older checks are ignored

  const check = useCallback(async () => {
    newestCheck.current += 1;
    const own = newestCheck.current;
    const report = (isCentered: boolean) => {
      // `reported` starts undefined, so the first answer is passed on even if it is false.
      if (own !== newestCheck.current || reported.current === isCentered) return;
      reported.current = isCentered;
      onChange?.(isCentered);
    };
    const map = canvas.current;
    // Without a position, a map or a size the answer is false at once, even during a move.
    if (!enabled || lat === undefined || lng === undefined || !map || width <= 0 || height <= 0) return report(false);
    // Nothing is reported in mid-move; `onCameraSettled` starts the check again.
    if (isMoving.current) return;
    const point = await map.project([lng, lat]).catch(() => null);
    report(point !== null && isInMiddle(point, { width, height, insetTop, insetBottom }));
  }, [canvas, enabled, lat, lng, width, height, insetTop, insetBottom, onChange]);

  useEffect(() => {
    if (onChange) check();
    return () => {
      newestCheck.current += 1;
    };
  }, [check, onChange]);

  return useMemo(
    () => ({
      onCameraMoveStart() {
        isMoving.current = true;
        newestCheck.current += 1;
      },
      onCameraSettled() {
        isMoving.current = false;
        if (onChange) check();
      },
    }),
    [check, onChange],
  );
}

function isInMiddle([x, y]: [x: number, y: number], { width, height, insetTop, insetBottom }: MapFrame): boolean {
  const top = Math.min(height, Math.max(0, insetTop));
  const bottom = Math.max(top, height - Math.max(0, insetBottom));
  // For a 400 by 800 map with insets 100 and 200, the visible part runs from 100 to 600. The
  // middle is (200, 350) and the tolerance is the smallest of 24, 20 and 25, so 20 px.
  const tolerance = Math.min(TOLERANCE_PX, TOLERANCE_FRACTION * width, TOLERANCE_FRACTION * (bottom - top));
  return bottom > top && Math.hypot(x - width / 2, y - (top + bottom) / 2) <= tolerance;
}
