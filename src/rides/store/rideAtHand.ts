import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';

/** A rider may have several rides. One that is under way is followed until it has ended, and no other can be booked. */
export const isRideUnderWay = (ride: Ride | null): boolean => blocksRiderNewBooking(ride?.status, ride?.scheduledPhase);

/** A reservation beside which the rider may book another ride, or have one. */
export const isKeptReservation = (ride: Ride | null): boolean => ride?.status === 'RESERVED' && !isRideUnderWay(ride);

/**
 * Whether the app goes on to another ride that was found. That must be under way: the rider may be looking at the one at hand,
 * and would cancel another reservation in its place. Where they are not (`isUnseen`), the reservation that the server names,
 * the next one, may take its place, too.
 */
export function takesPlaceOf(atHand: Ride | null, found: Ride, isUnseen = false): boolean {
  if (atHand?.id === found.id || !isOpenRideStatus(found.status) || isRideUnderWay(atHand)) return false;
  return !atHand || isUnseen || isRideUnderWay(found);
}
