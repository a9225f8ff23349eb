import { useIsFocused, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useRef, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * If the ride on the screen is cancelled elsewhere, empties the draft and shows the home. `draftRide` is a reservation
 * that the rider keeps while they book another ride: if it is cancelled, they can go on booking.
 */
export function useHomeAfterCancellation(ride: Ride | null, draftRide: Ride | null): void {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes>>();
  const isFocused = useIsFocused();
  const [cancelledBeforeOpening] = useState(() => useRideStore.getState().cancelledRideId);
  const keptReservationId = useRef<string>(undefined); // still known after it has been cancelled

  useEffect(() => {
    if (ride || draftRide) keptReservationId.current = draftRide?.id;
  }, [ride, draftRide]);

  useEffect(() => {
    if (!isFocused) return;
    const returnHomeAfterCancellation = () => {
      const { cancelledRideId, activeRide, booking, cancelling, consumeCancellation } = useRideStore.getState();
      const isNews =
        cancelledRideId && cancelledRideId !== cancelledBeforeOpening && cancelledRideId !== keptReservationId.current;
      if (!isNews || activeRide || booking || cancelling || !navigation.isFocused()) return;
      consumeCancellation(cancelledRideId);
      useBookingStore.getState().reset();
      goRiderHome(navigation);
    };
    returnHomeAfterCancellation();
    return useRideStore.subscribe(returnHomeAfterCancellation);
  }, [isFocused, navigation, cancelledBeforeOpening]);
}
