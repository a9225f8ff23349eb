import { useMemo } from 'react';
import { pointsFromRide } from '@/maps/picker/pickerModel';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';

/** The points of the ride, or of the booking until there is one. */
export function useTripPoints(ride: Ride | null): BookingPoints {
  const pickup = useBookingStore((draft) => draft.pickup);
  const intermediateDestination = useBookingStore((draft) => draft.intermediateDestination);
  const dropoff = useBookingStore((draft) => draft.dropoff);
  return useMemo(
    () => (ride ? pointsFromRide(ride) : { pickup, intermediateDestination, dropoff }),
    [ride, pickup, intermediateDestination, dropoff],
  );
}
