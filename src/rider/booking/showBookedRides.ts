import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/** The rider pressed, and may have left before the answer came: their ride is shown wherever they are. The answer ends this. */
export const showBookedRides = (): (() => void) =>
  useRideStore.subscribe(({ activeRide, bookedRideId }, before) => {
    const isNew = bookedRideId !== null && bookedRideId !== before.bookedRideId;
    if (isNew && isOpenRideStatus(activeRide?.status)) openBookingScreen({ draftBooking: false });
  });
