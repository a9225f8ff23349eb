import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useMemo } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { RiderRoutes } from '@/core/screen/routes';
import { compactMapAddress } from '@/core/text/format';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { type LabelSide, labelSideTowardTripCenter } from '@/maps/markers/markerLabels';
import { useTripLabels } from '@/maps/markers/useTripLabels';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { PlacePoint, Ride } from '@/rides/record/ride';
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
  // While the driver approaches, the map shows their way to the pickup. The addresses of the destinations would lie
  // under the buttons.
  const isPickupNext = isPickupRouteStatus(ride?.status);
  const addressOf = (point: PlacePoint) => (isPickupNext && point !== pickup ? '' : compactMapAddress(point.address));
  const towardDriver = useSideOfDriver(ride, pickup);
  const usualSide = (point: LatLng) => labelSideTowardTripCenter(point, trip, point === dropoff ? 'left' : 'right');
  const places = useTripLabels(
    trip.map((point) => ({
      at: point,
      label: addressOf(point),
      side: (point === pickup && towardDriver) || usualSide(point),
    })),
  );
  const placeOf = (point: PlacePoint) => places[trip.indexOf(point)];
  /** Until the ride is booked, a press on the address of a destination changes it. */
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
          label={addressOf(pickup)}
          labelPlace={placeOf(pickup)}
        />
      )}
      {stop && (
        <GoongMarker
          id="intermediate-destination"
          kind="dropoff"
          coordinate={stop}
          destinationNumber={1}
          title="Điểm đến 1"
          label={addressOf(stop)}
          labelPlace={placeOf(stop)}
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
          label={addressOf(dropoff)}
          labelPlace={placeOf(dropoff)}
          onLabelPress={editing('dropoff')}
        />
      )}
    </>
  );
}

/**
 * On which side of the pickup's pin its address fits. While the driver approaches, that is the driver's side, because
 * the map ends near the pickup. Only their first position counts: the map does not move with them.
 */
function useSideOfDriver(ride: Ride | null, pickup: LatLng | null): LabelSide | null {
  const isDriverComing = useRideStore((state) => state.driverLocation !== null) && isPickupRouteStatus(ride?.status);
  const { lat, lng } = pickup ?? {};
  return useMemo(() => {
    const driver = isDriverComing ? useRideStore.getState().driverLocation : null;
    if (!driver || lat === undefined || lng === undefined) return null;
    return labelSideTowardTripCenter({ lat, lng }, [{ lat, lng }, driver], 'right');
  }, [isDriverComing, lat, lng]);
}
