import type { LatLng } from '@/core/geo/geoMath';
import type { Ride, RideStatus } from './ride';

type Stops = Pick<
  Ride,
  | 'pickupLat'
  | 'pickupLng'
  | 'pickupAddress'
  | 'dropoffLat'
  | 'dropoffLng'
  | 'dropoffAddress'
  | 'intermediateDestinationLat'
  | 'intermediateDestinationLng'
  | 'intermediateDestinationAddress'
  | 'intermediateDestinationArrivedAt'
>;

/** Old rides may lack some addresses. */
type Addresses = { [Field in 'pickupAddress' | 'intermediateDestinationAddress' | 'dropoffAddress']?: string | null };

/** Address of the stop on the way; "" when there is none. */
export const intermediateAddress = (ride: Pick<Stops, 'intermediateDestinationAddress'>): string =>
  ride.intermediateDestinationAddress?.trim() ?? '';

/** Whether the ride still has to go to its stop on the way. */
export const hasPendingIntermediateDestination = (
  ride: Pick<Stops, 'intermediateDestinationAddress' | 'intermediateDestinationArrivedAt'>,
): boolean => intermediateAddress(ride) !== '' && !ride.intermediateDestinationArrivedAt;

/** Null without a stop on the way. */
export function intermediatePoint(ride: Stops): LatLng | null {
  const { intermediateDestinationLat: lat, intermediateDestinationLng: lng } = ride;
  return typeof lat === 'number' && typeof lng === 'number' ? { lat, lng } : null;
}

const dropoffPoint = (ride: Stops): LatLng => ({ lat: ride.dropoffLat, lng: ride.dropoffLng });

/** Where the ride is heading for: the stop on the way until it is reached, then the drop-off. */
export const currentRideDestinationCoordinates = (ride: Stops): LatLng =>
  (!ride.intermediateDestinationArrivedAt && intermediatePoint(ride)) || dropoffPoint(ride);

export const currentRideDestinationAddress = (ride: Stops): string =>
  hasPendingIntermediateDestination(ride) ? intermediateAddress(ride) : ride.dropoffAddress;

/** The number on the pin of a destination; null if the ride has only one destination. */
export function destinationNumber(hasIntermediate: boolean, kind: 'intermediateDestination' | 'dropoff'): 1 | 2 | null {
  if (!hasIntermediate) return null;
  return kind === 'intermediateDestination' ? 1 : 2;
}

/** The number of the destination that the ride is heading for. */
export const currentRideDestinationNumber = (ride: Stops): 1 | 2 | null =>
  destinationNumber(
    intermediateAddress(ride) !== '',
    ride.intermediateDestinationArrivedAt ? 'dropoff' : 'intermediateDestination',
  );

/** Whether the driver is on the way to the pickup or waits there. */
export const isPickupRouteStatus = (status: RideStatus | null | undefined): boolean =>
  status === 'ACCEPTED' || status === 'ARRIVED';

export interface RelayMapStop {
  id: string;
  kind: 'pickup' | 'dropoff';
  intermediate: boolean;
  coordinate: LatLng;
  title: string;
  address: string;
  /** The number on its pin, if the ride has two destinations. */
  destinationNumber: 1 | 2 | null;
  /** Place in the order of all stops, from 1. */
  number: number;
}

/** All stops of the running ride and of the next one, in the order in which the driver reaches them. */
export function relayMapStops(firstRide: Stops, secondRide: Stops): RelayMapStop[] {
  return [...mapStops(firstRide, '-A'), ...mapStops(secondRide)].map((stop, index) => ({
    ...stop,
    number: index + 1,
  }));
}

/** The stops of one ride. `idSuffix` tells them from those of another ride on the same map. */
export function mapStops(ride: Stops, idSuffix = ''): Omit<RelayMapStop, 'number'>[] {
  const stopOnTheWay = intermediatePoint(ride);
  const pickup = {
    id: `pickup${idSuffix}`,
    kind: 'pickup',
    intermediate: false,
    coordinate: { lat: ride.pickupLat, lng: ride.pickupLng },
    title: 'Điểm đón',
    address: ride.pickupAddress,
    destinationNumber: null,
  } as const;
  const dropoff = {
    id: `dropoff${idSuffix}`,
    kind: 'dropoff',
    intermediate: false,
    coordinate: dropoffPoint(ride),
    title: stopOnTheWay ? 'Điểm trả 2' : 'Điểm trả',
    address: ride.dropoffAddress,
    destinationNumber: destinationNumber(stopOnTheWay !== null, 'dropoff'),
  } as const;
  if (!stopOnTheWay) return [pickup, dropoff];

  const intermediate = {
    id: `intermediate-destination${idSuffix}`,
    kind: 'dropoff',
    intermediate: true,
    coordinate: stopOnTheWay,
    title: 'Điểm trả 1',
    address: intermediateAddress(ride) || 'Điểm trả 1',
    destinationNumber: 1,
  } as const;
  return [pickup, intermediate, dropoff];
}

/** All addresses in one line, with arrows between them. */
export const rideRouteText = (ride: Addresses): string =>
  [ride.pickupAddress, ride.intermediateDestinationAddress, ride.dropoffAddress]
    .filter((address) => address?.trim())
    .join(' → ');
