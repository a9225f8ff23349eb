import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/** From now on, a ride that was booked is shown wherever the rider is: they may have left the form before the server answered. */
export const showBookedRides = (): (() => void) =>
  useRideStore.subscribe(({ activeRide, bookedRideId }, before) => {
    const isNew = bookedRideId !== null && bookedRideId !== before.bookedRideId;
    if (isNew && isOpenRideStatus(activeRide?.status)) openBookingScreen({ draftBooking: false });
  });
