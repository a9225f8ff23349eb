import { useEffect, useRef, useSyncExternalStore } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import { getLastKnownCoords, subscribeLocationFix } from '@/maps/location/lastKnownLocation';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { useTripMapLocate } from '@/maps/map/useTripMapLocate';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { useRideStore } from '@/rides/store/rideStore';
import { bookingFraming, type Framing, reasonToFrame, showView } from './bookingFraming';

/**
 * After a change of the ride, the sheet gets its new height within this time. The map is then framed again, because the
 * trip may lie behind the sheet.
 */
const SHEET_SETTLES_MS = 1_500;

interface Options {
  ride: Ride | null;
  points: BookingPoints;
  /** The route of the trip. */
  route: RoutePreview | null;
  coveredHeight: number;
}

/** Frames the trip when there is a reason to, and otherwise leaves the map where the rider has moved it. */
export function useBookingCamera({ ride, points, route, coveredHeight }: Options) {
  const map = useRef<GoongMapHandle>(null);
  const { locateFocused, setLocateFocused, onLocate } = useTripMapLocate({ mapRef: map });
  const framed = useRef<Framing & { coveredHeight: number; since: number }>(null);
  const isMovedByRider = useRef(false);
  // Not the position itself: each new one would redraw the screen.
  const isDriverKnown = useRideStore((state) => state.driverLocation !== null);
  const rider = useRiderPosition(!points.pickup || !points.dropoff);

  useEffect(() => {
    const driver = isDriverKnown ? useRideStore.getState().driverLocation : null;
    const framing = bookingFraming({ ride, points, route, driver, rider });
    if (!framing || !map.current) return;
    const now = performance.now();
    const { since = now, coveredHeight: heightThen = coveredHeight } = framed.current ?? {};
    const isSheetSettling = coveredHeight !== heightThen && now - since < SHEET_SETTLES_MS;
    const reason = reasonToFrame(framing, framed.current) ?? (isSheetSettling ? 'sheet' : null);
    if (!reason || (reason !== 'occasion' && isMovedByRider.current)) return;

    framed.current = { ...framing, coveredHeight, since: reason === 'occasion' ? now : since };
    isMovedByRider.current = false;
    setLocateFocused(false);
    showView(map.current, framing.view);
  }, [ride, points, route, coveredHeight, isDriverKnown, rider, setLocateFocused]);

  return {
    map,
    isOnRider: locateFocused,
    showRider(position: LatLng) {
      isMovedByRider.current = true;
      onLocate(position);
    },
    onRegionChangeStart({ isUserInteraction }: { isUserInteraction: boolean }) {
      if (!isUserInteraction) return;
      isMovedByRider.current = true;
      setLocateFocused(false);
    },
  };
}

const useRiderPosition = (isWanted: boolean) =>
  useSyncExternalStore(subscribeLocationFix, () => (isWanted ? getLastKnownCoords() : null));
