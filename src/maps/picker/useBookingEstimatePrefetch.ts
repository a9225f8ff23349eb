import { useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useRef } from 'react';
import { distanceMeters, isLatLng, type LatLng } from '@/core/geo/geoMath';
import { useAppActive } from '@/core/screen/useAppActive';
import type { TripToEstimate } from '@/rides/store/rideEstimate';
import { useRideStore } from '@/rides/store/rideStore';
import { getActiveVehicleCatalog } from '@/rides/vehicles/vehicleCatalog';
import { MIN_POINT_SPACING_M } from './routePointSpacing';

interface TripInProgress {
  enabled: boolean;
  pickup: LatLng | null;
  dropoff: LatLng | null;
  intermediateDestination?: LatLng | null;
  scheduledAt?: string;
  serviceKey?: string;
}

const SETTLING_MS = 350;

/**
 * Requests the prices of a trip while the rider still chooses its points, so that the booking screen has them at once.
 * Call the returned function when a point is about to change: it drops the prices and cancels their request.
 */
export function useBookingEstimatePrefetch({ enabled, ...trip }: TripInProgress): () => void {
  const isFocused = useIsFocused();
  const isAppActive = useAppActive();
  const mayAsk = enabled && isFocused && isAppActive;
  const tripText = mayAsk ? textOfTrip(trip) : null; // only positions matter, not addresses
  const pending = useRef<AbortController>(null);

  useEffect(() => {
    if (!tripText) return;
    const own = new AbortController();
    pending.current = own;
    const timer = setTimeout(() => prefetch(JSON.parse(tripText), own.signal), SETTLING_MS);
    return () => {
      clearTimeout(timer);
      own.abort();
    };
  }, [tripText]);

  return useCallback(() => {
    pending.current?.abort();
    useRideStore.getState().clearEstimates();
  }, []);
}

function textOfTrip({ pickup, dropoff, intermediateDestination, ...rest }: Omit<TripInProgress, 'enabled'>) {
  if (!pickup || !dropoff) return null;
  const route = intermediateDestination ? [pickup, intermediateDestination, dropoff] : [pickup, dropoff];
  const isRoute = route.every(
    (point, index) =>
      isLatLng(point) && (index === 0 || distanceMeters(route[index - 1], point) >= MIN_POINT_SPACING_M),
  );
  if (!isRoute) return null;
  const bare = ({ lat, lng }: LatLng) => ({ lat, lng });
  const request: TripToEstimate = {
    pickup: bare(pickup),
    dropoff: bare(dropoff),
    ...(intermediateDestination && { intermediateDestination: bare(intermediateDestination) }),
    ...rest,
  };
  return JSON.stringify(request);
}

async function prefetch(trip: TripToEstimate, signal: AbortSignal): Promise<void> {
  if (signal.aborted) return;
  try {
    const vehicles = await getActiveVehicleCatalog();
    const { activeRide, booking, cancelling, fetchEstimatesForAll } = useRideStore.getState();
    if (signal.aborted || activeRide || booking || cancelling) return;
    const keys = vehicles.map(({ key }) => key);
    await fetchEstimatesForAll(keys, trip);
  } catch {
    // The booking screen requests the prices again, and reports a failure.
  }
}
