import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';
import type { RideState } from './rideState';

/** The ride that the app follows, and whether it may do without it. */
type RideAtHand = Pick<RideState, 'activeRide' | 'releasedRideId'>;

/** A reservation beside which the rider may book another ride, or have one. */
export const isKeptReservation = (ride: Ride | null): boolean =>
  ride?.status === 'RESERVED' && !blocksRiderNewBooking(ride.status, ride.scheduledPhase);

/**
 * A rider may have several rides, and the app follows one. That one stays until its rider has been shown what it cost. A
 * kept reservation gives way, too.
 */
export const givesWay = ({ activeRide, releasedRideId }: RideAtHand): boolean =>
  !activeRide || activeRide.id === releasedRideId || isKeptReservation(activeRide);

/**
 * Whether the app goes on to the ride that was found. That must be due: the rider may be looking at the one at hand, and
 * would cancel another reservation in its place. Where they are not (`isUnseen`), the reservation that the server names,
 * the next one, may take its place, too.
 */
export function takesPlaceOf(atHand: RideAtHand, found: Ride, isUnseen = false): boolean {
  if (!isOpenRideStatus(found.status) || !givesWay(atHand)) return false;
  return !atHand.activeRide || isUnseen || !isKeptReservation(found);
}
