import type { Ride } from '../record/ride';
import { blocksRiderNewBooking, isOpenRideStatus } from '../record/rideStatus';

/** A rider may have several rides. One that is under way is followed until it has ended, and no other can be booked. */
export const isRideUnderWay = (ride: Ride | null): boolean => blocksRiderNewBooking(ride?.status, ride?.scheduledPhase);

/** Whether the ride is a reservation that does not stop the rider from having another ride. */
export const isKeptReservation = (ride: Ride | null): boolean => ride?.status === 'RESERVED' && !isRideUnderWay(ride);

/**
 * Whether the store replaces the current ride by one that it has found. Only a ride under way replaces a reservation:
 * otherwise the rider, who may be looking at the reservation, could cancel the wrong one. If no screen shows the
 * current ride (`isOffScreen`), another reservation may replace it, too.
 */
export function replacesCurrentRide(current: Ride | null, found: Ride, isOffScreen = false): boolean {
  if (current?.id === found.id || !isOpenRideStatus(found.status) || isRideUnderWay(current)) return false;
  return !current || isOffScreen || isRideUnderWay(found);
}
