import { useEffect, useRef, useState } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { getRoutePreview } from '@/maps/routing/routePreview';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import { type DonePoint, isRecentAndNear } from './destination';
import type { HomeCamera } from './useDashboardCamera';

export interface Way {
  destination: LatLng;
  position: LatLng | null;
  vehicleType: VehicleType | null | undefined;
  camera: HomeCamera;
}

/** The way to the driver's own destination, which the map shows as a whole. It is renewed as they drive. */
export function useDestinationRoute({ destination, position, vehicleType, camera }: Way): RoutePreview | null {
  const asked = useRef<(DonePoint & { key: string }) | null>(null);
  const shown = useRef<(DonePoint & { key: string; hadRoute: boolean }) | null>(null);
  const [answer, setAnswer] = useState<{ key: string; route: RoutePreview } | null>(null);
  const { lat, lng } = destination;
  const key = vehicleType && position ? `${lat.toFixed(5)},${lng.toFixed(5)}:${vehicleType}` : null;
  const route = answer && answer.key === key ? answer.route : null;

  useEffect(() => {
    if (!key || !position) {
      asked.current = null; // what is still to be answered is dropped
      return setAnswer(null);
    }
    const request = { key, at: performance.now(), from: position };
    if (asked.current?.key === key && isRecentAndNear(asked.current, request)) return;
    asked.current = request;
    void getRoutePreview(position, { lat, lng }, vehicleType).then((found) => {
      if (asked.current === request) setAnswer({ key, route: found });
    });
  }, [key, lat, lng, position, vehicleType]);

  useEffect(() => {
    if (!key || !position) {
      shown.current = null;
      return;
    }
    const line = route?.coordinates ?? [];
    const view = { key, at: performance.now(), from: position, hadRoute: line.length > 0 };
    const last = shown.current?.key === key ? shown.current : null;
    const isRouteNew = view.hadRoute && !last?.hadRoute;
    if (last && !isRouteNew && isRecentAndNear(last, view)) return;
    shown.current = view;
    const ends = [position, { lat, lng }];
    camera.showWay(view.hadRoute ? line : ends, ends);
  }, [key, lat, lng, position, route, camera]);

  return route;
}
