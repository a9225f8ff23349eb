import { useEffect, useRef } from 'react';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { NO_DESTINATION } from '@/rides/service/driverProfile';
import { driverService } from '@/rides/service/driverService';
import { destinationOf } from './destination';
import type { HomeRecord } from './useDriverRecord';

const ARRIVED_WITHIN_M = 1_000;

/** Switches the driver's own destination off once they are there. A failure is made good at the next position. */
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
