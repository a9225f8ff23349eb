import { useEffect } from 'react';
import { isDriverApp } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import {
  acquireDriverRideScreenAwake,
  retryDriverRideScreenAwakeReleases,
  shouldKeepDriverRideScreenAwake,
} from './rideKeepAwake';

interface Props {
  /** Whether somebody is signed in. */
  authenticated: boolean;
  /** The signed-in driver. */
  driverId: string | undefined;
}

/** Keeps the screen awake while the driver is on a ride and looks at the app, whichever page is open. Draws nothing. */
export function DriverRideScreenAwake({ authenticated, driverId }: Props) {
  const isAppActive = useAppActive();
  const isOnRide = useDriverStore(({ activeRide }) =>
    shouldKeepDriverRideScreenAwake({ authenticated, driverId, driverApp: isDriverApp(), ride: activeRide }),
  );

  useEffect(() => {
    if (isAppActive) retryDriverRideScreenAwakeReleases();
  }, [isAppActive]);
  useEffect(() => {
    if (isAppActive && isOnRide) return acquireDriverRideScreenAwake();
  }, [isAppActive, isOnRide]);
  return null;
}
