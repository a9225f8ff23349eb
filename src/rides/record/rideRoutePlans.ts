import type { LatLng } from '@/core/geo/geoMath';
import { readNumber } from './priceSummary';
import type { Ride, RideStatus, Time } from './ride';
import { hasPendingIntermediateDestination, intermediateAddress } from './rideStops';

export interface RideMovementPlan {
  /** Identifies the current leg. The progress starts at 0 with each leg. */
  phaseKeySuffix: string;
  /** Known only for a trip without a stop on the way. */
  plannedDistanceKm: number | null;
}

export function activeRideMovementPlan(
  ride: Pick<
    Ride,
    'status' | 'dropoffAddress' | 'distanceKm' | 'intermediateDestinationAddress' | 'intermediateDestinationArrivedAt'
  >,
): RideMovementPlan {
  if (ride.status !== 'ON_RIDE') return { phaseKeySuffix: 'pickup', plannedDistanceKm: null };
  const stop = intermediateAddress(ride);
  if (hasPendingIntermediateDestination(ride)) {
    return { phaseKeySuffix: `destination-1:${stop}`, plannedDistanceKm: null };
  }
  const dropoff = (ride.dropoffAddress ?? '').trim();
  if (stop) return { phaseKeySuffix: `destination-2:${dropoff}`, plannedDistanceKm: null };
  const distanceKm = readNumber(ride.distanceKm);
  const isKnown = Number.isFinite(distanceKm) && distanceKm > 0;
  return { phaseKeySuffix: `destination:${dropoff}`, plannedDistanceKm: isKnown ? distanceKm : null };
}

export interface RideMapRoutePlan {
  origin: LatLng;
  destination: LatLng;
  /** The stop on the way, if the route is that of the whole trip. */
  via?: LatLng;
}

/** The route on the rider's map: the current leg during the trip, the whole trip before it. */
export function rideMapRoutePlan(trip: {
  pickup: LatLng;
  dropoff: LatLng;
  intermediateDestination?: LatLng | null;
  status?: RideStatus | null;
  intermediateDestinationArrivedAt?: Time | null;
}): RideMapRoutePlan {
  const { pickup, dropoff, intermediateDestination: stop, status } = trip;
  if (status !== 'ON_RIDE' && status !== 'ARRIVED_DROPOFF') {
    return stop ? { origin: pickup, destination: dropoff, via: stop } : { origin: pickup, destination: dropoff };
  }
  return trip.intermediateDestinationArrivedAt
    ? { origin: stop ?? pickup, destination: dropoff }
    : { origin: pickup, destination: stop ?? dropoff };
}
