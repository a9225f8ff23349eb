import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { LatLng } from '@/core/geo/geoMath';
import type { RiderRoutes } from '@/core/screen/routes';
import { compactMapAddress } from '@/core/text/format';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { type LabelSide, labelSideTowardTripCenter } from '@/maps/markers/markerLabels';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { useRideStore } from '@/rides/store/rideStore';
import type { BookingAction } from '../booking/useBookingAction';
import { openDraftLocationEditor } from './draftLocationEditor';

interface TripPinsProps {
  ride: Ride | null;
  points: BookingPoints;
  action: BookingAction;
}

/** Pickup and destinations with their addresses. */
export function TripPins({ ride, points, action }: TripPinsProps) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const { pickup, intermediateDestination: stop, dropoff } = points;
  const trip = [pickup, stop, dropoff].filter((point) => point !== null);
  const towardDriver = useSideOfDriver(ride, pickup);
  /** A press on the address of a destination changes it, as long as nothing is booked. */
  const editing = (field: keyof BookingPoints) =>
    ride || action.busy ? undefined : () => openDraftLocationEditor(navigation, action, field, { confirm: true });

  return (
    <>
      {pickup && (
        <GoongMarker
          id="pickup"
          kind="pickup"
          coordinate={pickup}
          title="Điểm đón"
          label={compactMapAddress(pickup.address)}
          labelSide={towardDriver ?? labelSideTowardTripCenter(pickup, trip, 'right')}
          labelPeer={dropoff}
        />
      )}
      {stop && (
        <GoongMarker
          id="intermediate-destination"
          kind="dropoff"
          coordinate={stop}
          destinationNumber={1}
          title="Điểm đến 1"
          label={compactMapAddress(stop.address)}
          labelSide={labelSideTowardTripCenter(stop, trip, 'right')}
          onLabelPress={editing('intermediateDestination')}
        />
      )}
      {dropoff && (
        <GoongMarker
          id="dropoff"
          kind="dropoff"
          coordinate={dropoff}
          destinationNumber={stop ? 2 : undefined}
          title={stop ? 'Điểm đến 2' : 'Điểm đến'}
          label={compactMapAddress(dropoff.address)}
          labelSide={labelSideTowardTripCenter(dropoff, trip, 'left')}
          labelPeer={pickup}
          onLabelPress={editing('dropoff')}
        />
      )}
    </>
  );
}

/** While the driver comes, the map shows the way between both: an address on the other side of the pin would be cut off. */
function useSideOfDriver(ride: Ride | null, pickup: LatLng | null): LabelSide | null {
  const isApproaching = isPickupRouteStatus(ride?.status);
  return useRideStore(({ driverLocation }) =>
    isApproaching && pickup && driverLocation
      ? labelSideTowardTripCenter(pickup, [pickup, driverLocation], 'right')
      : null,
  );
}
