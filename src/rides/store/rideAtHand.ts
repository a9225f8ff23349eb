import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';

/** A rider may have several rides. One that is under way is followed until it has ended, and no other can be booked. */
export const isRideUnderWay = (ride: Ride | null): boolean => blocksRiderNewBooking(ride?.status, ride?.scheduledPhase);

/** A reservation beside which the rider may book another ride, or have one. */
export const isKeptReservation = (ride: Ride | null): boolean => ride?.status === 'RESERVED' && !isRideUnderWay(ride);

/**
 * Whether a ride that was found takes the place of the one at hand. It must be under way: the rider may be looking at a
 * reservation, and would cancel the other one by mistake. When no screen shows the one at hand (`isOffScreen`), the next
 * reservation may take its place, too.
 */
export function takesPlaceOf(atHand: Ride | null, found: Ride, isOffScreen = false): boolean {
  if (atHand?.id === found.id || !isOpenRideStatus(found.status) || isRideUnderWay(atHand)) return false;
  return !atHand || isOffScreen || isRideUnderWay(found);
}
