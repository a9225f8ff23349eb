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

interface Props {
  opened: OpenedRide;
  ride: Ride;
  /** The ride that this one would follow. */
  runningRide: Ride | null;
}

/** Where the driver has to stop, with the addresses, and where the rider waits. */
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
  const places = useTripLabels(
    stops.map(({ kind, coordinate, address, intermediate, number }) => {
      const usualSide = kind === 'pickup' || intermediate ? 'right' : 'left';
      const isBesideRider = isRiderAtPickup && kind === 'pickup' && number === undefined;
      return {
        at: coordinate,
        label: compactMapAddress(address),
        side: isBesideRider ? 'left' : labelSideTowardTripCenter(coordinate, points, usualSide),
      };
    }),
  );
  return stops.map(({ id, kind, coordinate, title, address, destinationNumber, number }, index) => (
    <GoongMarker
      key={id}
      id={id}
      kind={kind}
      coordinate={coordinate}
      title={title}
      destinationNumber={destinationNumber ?? undefined}
      label={compactMapAddress(address)}
      labelPlace={places[index]}
      badge={number === undefined ? null : { number }}
    />
  ));
}
