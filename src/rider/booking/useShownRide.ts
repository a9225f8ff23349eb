import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { isKeptReservation } from '@/rides/store/currentRide';
import { useRideStore } from '@/rides/store/rideStore';
import { useHomeAfterCancellation } from '../trip/useHomeAfterCancellation';

export interface ShownRide {
  /** The ride that the screen shows; null while the rider prepares a booking. */
  ride: Ride | null;
  /** A reservation that the rider keeps while they book another ride. */
  draftRide: Ride | null;
  /** The rider stopped a search on this screen and has not booked again. */
  searchStopped: boolean;
  onSearchStopped(): void;
}

/**
 * Which ride the booking screen shows. With `draftBooking` it shows the form, even if the rider has a reservation,
 * until `showBookedRides` shows the ride that was booked.
 */
export function useShownRide(): ShownRide {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const { draftBooking = false } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  const activeRide = useRideStore((state) => state.activeRide);
  const draftRide = draftBooking && isKeptReservation(activeRide) ? activeRide : null;
  const ride = draftRide ? null : activeRide;
  useHomeAfterCancellation(ride, draftRide);

  // Without a ride, the rider sees the form. The form stays if the app then finds a reservation of theirs.
  const hasRide = activeRide !== null;
  useEffect(() => {
    if (!hasRide && !draftBooking) navigation.setParams({ draftBooking: true });
  }, [hasRide, draftBooking, navigation]);

  useClearPricesOnLeaving(navigation);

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

/** Clears the prices when the rider leaves the form. The prices of a ride are cleared together with the ride. */
function useClearPricesOnLeaving(navigation: Pick<NativeStackNavigationProp<RiderRoutes>, 'addListener'>): void {
  useEffect(
    () =>
      navigation.addListener('beforeRemove', () => {
        const { booking, cancelling, clearEstimates } = useRideStore.getState();
        if (mayBook() && !booking && !cancelling) clearEstimates();
      }),
    [navigation],
  );
}

/** Whether the rider has no ride, or only a reservation that lets them book another one. */
export function mayBook(): boolean {
  const { activeRide } = useRideStore.getState();
  return activeRide === null || isKeptReservation(activeRide);
}
