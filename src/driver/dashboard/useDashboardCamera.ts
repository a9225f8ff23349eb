import { useMemo, useRef } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { GoongMapHandle } from '@/maps/map/mapTypes';

export type HomeCamera = ReturnType<typeof useDashboardCamera>;

/** The camera of the home's map. Stays the same object: moving it draws nothing anew. */
export function useDashboardCamera() {
  const map = useRef<GoongMapHandle>(null);
  const followsDriver = useRef(true);

  return useMemo(() => {
    const centerMapOn = (point: LatLng, durationMs = 450) => map.current?.centerOnCoordinate(point, durationMs);
    return {
      map,
      followsDriver,
      centerMapOn,
      /** Goes to the driver and stays with them. */
      follow(point: LatLng) {
        followsDriver.current = true;
        centerMapOn(point);
      },
    };
  }, []);
}
