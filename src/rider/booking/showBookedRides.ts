import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * Shows each booked ride as soon as it exists, whatever screen is open: the rider may have left the form before the
 * server answered. Returns a function that stops this.
 */
export const showBookedRides = (): (() => void) =>
  useRideStore.subscribe(({ activeRide, bookedRideId }, before) => {
    const isNew = bookedRideId !== null && bookedRideId !== before.bookedRideId;
    if (isNew && isOpenRideStatus(activeRide?.status)) openBookingScreen({ draftBooking: false });
  });
