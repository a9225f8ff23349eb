import type { Ride } from '@/rides/record/ride';
import { isKeptReservation } from '@/rides/store/rideAtHand';
import { useRideStore } from '@/rides/store/rideStore';

/** The ride that the app has gone on to while the rider still has the page of a completed one open. */
export const useNextRide = (completedRideId: string): Ride | null =>
  useRideStore(({ activeRide }) =>
    activeRide?.id === completedRideId || isKeptReservation(activeRide) ? null : activeRide,
  );
