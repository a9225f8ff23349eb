/*
 * Keeps one location object for as long as the component is mounted and tells it whether it is in
 * use. Drawing goes through a separate store subscription, so a new position redraws only the
 * components that subscribe.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { LocationFix } from '@/core/geo/locationFix';
import { useLatest } from '@/platform/useLatest';
import { createDriverMapLocation, type DriverMapLocation } from './driverMapLocation';

/** The position that the driver's map shows. This hook redraws nothing: `useDrawnLocation` does. */
export function useDriverMapLocation(
  active: boolean,
  onAvailabilityChange: (isAvailable: boolean) => void,
): DriverMapLocation {
  const latest = useLatest(onAvailabilityChange);
  // Only the first callback reaches the object, so it goes through `latest` to call the newest
  // one.
  const [location] = useState(() => createDriverMapLocation((isAvailable) => latest.current(isAvailable)));
  useEffect(() => location.hold(active), [location, active]);
  return location;
}

export const useDrawnLocation = ({ subscribe, getDrawn }: DriverMapLocation): LocationFix | null =>
  useSyncExternalStore(subscribe, getDrawn);
