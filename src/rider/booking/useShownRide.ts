import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { isKeptReservation } from '@/rides/store/currentRide';
import { useRideStore } from '@/rides/store/rideStore';
import { useHomeAfterCancellation } from '../trip/useHomeAfterCancellation';

export interface ShownRide {
  /** The ride that the screen follows; null while the rider puts a booking together. */
  ride: Ride | null;
  /** A reservation that the rider keeps while they book another ride. */
  draftRide: Ride | null;
  /** The rider stopped a search on this screen and has not booked again. */
  searchStopped: boolean;
  onSearchStopped(): void;
}

/**
 * Which ride the booking screen is about. With `draftBooking` the rider puts a new booking together, also beside a reservation
 * of theirs, until `showBookedRides` turns the screen to the ride that it has become.
 */
export function useShownRide(): ShownRide {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const { draftBooking = false } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  const activeRide = useRideStore((state) => state.activeRide);
  const draftRide = draftBooking && isKeptReservation(activeRide) ? activeRide : null;
  const ride = draftRide ? null : activeRide;
  useHomeAfterCancellation(ride, draftRide);

  // Without a ride the rider has the form before them, and keeps it when the app finds a reservation of theirs.
  const hasRide = activeRide !== null;
  useEffect(() => {
    if (!hasRide && !draftBooking) navigation.setParams({ draftBooking: true });
  }, [hasRide, draftBooking, navigation]);

  useForgottenPrices(navigation);

  const [searchStopped, setSearchStopped] = useState(false);
  const onSearchStopped = useCallback(() => setSearchStopped(true), []);
  const rideId = ride?.id;
  useEffect(() => {
    if (rideId) setSearchStopped(false);
  }, [rideId]);

  return useMemo(
    () => ({ ride, draftRide, searchStopped: searchStopped && !ride, onSearchStopped }),
    [ride, draftRide, searchStopped, onSearchStopped],
  );
}

/** Prices are for the booking that the rider leaves behind. Those of a ride go with the ride. */
function useForgottenPrices(navigation: Pick<NativeStackNavigationProp<RiderRoutes>, 'addListener'>): void {
  useEffect(
    () =>
      navigation.addListener('beforeRemove', () => {
        const { booking, cancelling, clearEstimates } = useRideStore.getState();
        if (mayBook() && !booking && !cancelling) clearEstimates();
      }),
    [navigation],
  );
}

/** Whether the rider has no ride, or only one beside which they may book another. */
export function mayBook(): boolean {
  const { activeRide } = useRideStore.getState();
  return activeRide === null || isKeptReservation(activeRide);
}
