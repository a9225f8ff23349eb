import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';

/** A reservation beside which the rider may book another ride, or have one. */
export const isKeptReservation = (ride: Ride | null): boolean =>
  ride?.status === 'RESERVED' && !blocksRiderNewBooking(ride.status, ride.scheduledPhase);

/** A rider may have several rides, and the app follows one until it has ended. A kept reservation gives way, too. */
export const givesWay = (atHand: Ride | null): boolean =>
  !isOpenRideStatus(atHand?.status) || isKeptReservation(atHand);

/**
 * Whether the app goes on to the ride that was found. That must be due: the rider may be looking at the one at hand, and
 * would cancel another reservation in its place. Where they are not (`isUnseen`), the reservation that the server names,
 * the next one, may take its place, too.
 */
export function takesPlaceOf(atHand: Ride | null, found: Ride, isUnseen = false): boolean {
  if (!isOpenRideStatus(found.status) || !givesWay(atHand)) return false;
  return !atHand || isUnseen || !isKeptReservation(found);
}
