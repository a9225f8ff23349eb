import { useAuthStore } from '@/core/session/authStore';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';

/** What the ride asks of its driver: to answer an offer, to wait for a reservation, to drive, or nothing any more. */
export type RidePhase = 'offer' | 'reserved' | 'running' | 'over';

/** `driverId` is the driver who is signed in. */
export function ridePhase(ride: Ride, driverId: string | undefined): RidePhase {
  if (ride.driverId && ride.driverId !== driverId) return 'over'; // another driver has it
  if (ride.status === 'SEARCHING' || isScheduledInvitation(ride)) return 'offer';
  if (ride.status === 'RESERVED') return ride.driverId ? 'reserved' : 'over';
  return isDriverActiveStatus(ride.status) ? 'running' : 'over';
}

/** For the driver who is signed in. What the page offers depends on this phase, not on the ride's status alone. */
export function useRidePhase(ride: Ride): RidePhase {
  const driverId = useAuthStore((state) => state.profile?.id);
  return ridePhase(ride, driverId);
}
