import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';

/** A reservation beside which the rider may book another ride, or have one. */
export const isKeptReservation = (ride: Ride | null): boolean =>
  ride?.status === 'RESERVED' && !blocksRiderNewBooking(ride.status, ride.scheduledPhase);

/**
 * A rider may have several rides, and the app follows one. That one stays until it is over. Only a kept reservation gives
 * way, and only to a ride that is due: the rider may be looking at it, and would cancel another reservation in its place.
 * Where they are not (`isUnseen`), the reservation that the server names, the next one, may take its place, too.
 */
export function takesPlaceOf(known: Ride | null, found: Ride, isUnseen = false): boolean {
  if (!isOpenRideStatus(found.status)) return false;
  return !known || (isKeptReservation(known) && (isUnseen || !isKeptReservation(found)));
}
