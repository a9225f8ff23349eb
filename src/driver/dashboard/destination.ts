import { useEffect, useRef, useState } from 'react';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { getRoutePreview } from '@/maps/routing/routePreview';
import { type DriverProfile, driverDestinationConfigured, NO_DESTINATION } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { HomeRecord } from './driverRecord';
import type { HomeCamera } from './useDashboardCamera';

const RECENT_MS = 30_000;
const NEAR_M = 150;

/** When and where the route to the destination was last requested or shown. */
interface DonePoint {
  at: number;
  from: LatLng;
}

/** The driver's destination, unless it has expired. */
export function destinationOf(driver: DriverProfile | null): LatLng | null {
  const { destinationLat: lat, destinationLng: lng } = driver ?? {};
  return driverDestinationConfigured(driver) && lat != null && lng != null ? { lat, lng } : null;
}

/** Whether the last time was a moment ago and close by, so that nothing has to be done again. */
const isRecentAndNear = (last: DonePoint, now: DonePoint): boolean =>
  now.at - last.at < RECENT_MS && distanceMeters(last.from, now.from) < NEAR_M;

const ARRIVED_WITHIN_M = 1_000;

/** Switches the driver's destination off once they have arrived. After a failure, the next position tries again. */
export function useDestinationArrival({ driver, change }: HomeRecord, position: LatLng | null): void {
  const isSwitchingOff = useRef(false);
  const { lat, lng } = destinationOf(driver) ?? {};

  useEffect(() => {
    if (lat === undefined || lng === undefined || !position) {
      isSwitchingOff.current = false;
      return;
    }
    if (isSwitchingOff.current || distanceMeters(position, { lat, lng }) > ARRIVED_WITHIN_M) return;
    isSwitchingOff.current = true;
    driverService.setDestination({ enabled: false }).then(
      () => change(NO_DESTINATION),
      () => {
        isSwitchingOff.current = false;
      },
    );
  }, [lat, lng, position, change]);
}

export interface Way {
  destination: LatLng;
  position: LatLng | null;
  vehicleType: VehicleType | null | undefined;
  camera: HomeCamera;
}

/** The route to the driver's destination. The map shows all of it, and it is renewed as they drive. */
export function useDestinationRoute({ destination, position, vehicleType, camera }: Way): RoutePreview | null {
  const asked = useRef<(DonePoint & { key: string }) | null>(null);
  const shown = useRef<(DonePoint & { key: string; hadRoute: boolean }) | null>(null);
  const [answer, setAnswer] = useState<{ key: string; route: RoutePreview } | null>(null);
  const { lat, lng } = destination;
  const key = vehicleType && position ? `${lat.toFixed(5)},${lng.toFixed(5)}:${vehicleType}` : null;
  const route = answer && answer.key === key ? answer.route : null;

  useEffect(() => {
    if (!key || !position) {
      asked.current = null; // drops an answer that is still to come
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
