import { haversineKm } from '@/core/geo/geoMath';
import { compactMapAddress } from '@/core/text/format';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { labelSideTowardTripCenter } from '@/maps/markers/markerLabels';
import { useTripLabels } from '@/maps/markers/useTripLabels';
import type { Ride } from '@/rides/record/ride';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { RiderMarker } from './RiderMarker';
import { type TripStop, tripStops } from './tripFraming';

/** Nearer than this, pin and rider would cover each other. */
const BESIDE_PICKUP_KM = 0.02;

/** Nearer than this, two stops at the same address are one place. */
const ONE_PLACE_KM = 0.05;

interface Props {
  opened: OpenedRide;
  ride: Ride;
  /** The ride that this one would follow. */
  runningRide: Ride | null;
}

/** The stops of the driver with their addresses, and the rider's position. */
export function RideMarkers({ opened, ride, runningRide }: Props) {
  const riderLocation = useOpenedRideState(opened, (state) => state.riderLocation);
  const rider = isPickupRouteStatus(ride.status) ? riderLocation : null;
  const pickup = { lat: ride.pickupLat, lng: ride.pickupLng };
  const isRiderAtPickup = rider !== null && haversineKm(rider, pickup) < BESIDE_PICKUP_KM;
  return (
    <>
      <Stops stops={tripStops(ride, runningRide)} isRiderAtPickup={isRiderAtPickup} />
      {rider && <RiderMarker position={rider} isAside={isRiderAtPickup} />}
    </>
  );
}

function Stops({ stops, isRiderAtPickup }: { stops: TripStop[]; isRiderAtPickup: boolean }) {
  const points = stops.map(({ coordinate }) => coordinate);
  const labels = stops.map((stop, index) => (isNamedBefore(stop, stops.slice(0, index)) ? '' : labelOf(stop)));
  const places = useTripLabels(
    stops.map(({ kind, coordinate, intermediate, number }, index) => {
      const usualSide = kind === 'pickup' || intermediate ? 'right' : 'left';
      const isBesideRider = isRiderAtPickup && kind === 'pickup' && number === undefined;
      return {
        at: coordinate,
        label: labels[index],
        side: isBesideRider ? 'left' : labelSideTowardTripCenter(coordinate, points, usualSide),
      };
    }),
  );
  return stops.map(({ id, kind, coordinate, title, destinationNumber, number }, index) => (
    <GoongMarker
      key={id}
      id={id}
      kind={kind}
      coordinate={coordinate}
      title={title}
      destinationNumber={destinationNumber ?? undefined}
      label={labels[index]}
      labelPlace={places[index]}
      badge={number === undefined ? null : { number }}
    />
  ));
}

const labelOf = ({ address }: TripStop) => compactMapAddress(address);

/** Where one rider gets off and the next one gets on, the address is shown only once. */
const isNamedBefore = (stop: TripStop, earlier: TripStop[]) =>
  earlier.some(
    (other) => labelOf(other) === labelOf(stop) && haversineKm(other.coordinate, stop.coordinate) < ONE_PLACE_KM,
  );
