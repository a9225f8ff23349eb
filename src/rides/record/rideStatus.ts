import type { Ride, RideStatus } from './ride';

export const RIDER_OPEN_STATUSES: readonly RideStatus[] = [
  'RESERVED',
  'SEARCHING',
  'ACCEPTED',
  'ARRIVED',
  'ON_RIDE',
  'ARRIVED_DROPOFF',
];

export const DRIVER_ACTIVE_STATUSES: readonly RideStatus[] = ['ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF'];

type Status = RideStatus | null | undefined;

export const isOpenRideStatus = (status: Status): boolean => RIDER_OPEN_STATUSES.includes(status as RideStatus);

/** From acceptance until the ride is paid. */
export const isDriverActiveStatus = (status: Status): boolean => DRIVER_ACTIVE_STATUSES.includes(status as RideStatus);

/** With a reservation, the rider can still book another ride, until the reservation is their driver's next ride. */
export function blocksRiderNewBooking(status: Status, scheduledPhase?: Ride['scheduledPhase']): boolean {
  return status === 'RESERVED' ? scheduledPhase === 'OWNER_LOCKED' : isOpenRideStatus(status);
}

/** Whether the total is final, so that the rider can pay it. */
export function isRiderPaymentReady(ride: Pick<Ride, 'status' | 'paymentSummaryReadyAt'> | null | undefined): boolean {
  return ride?.status === 'ARRIVED_DROPOFF' && Boolean(ride.paymentSummaryReadyAt);
}

/** Whether the driver app offers cancellation. */
export function canDriverCancelRide(ride: Ride | null | undefined, autoAcceptEnabled = false): boolean {
  switch (ride?.status) {
    case 'RESERVED':
      return Boolean(ride.driverId); // a driver holds the reservation
    case 'ACCEPTED':
      return !autoAcceptEnabled || ride.scheduledPhase === 'OWNER_LOCKED';
    case 'ARRIVED':
      return true;
    default:
      return false;
  }
}

/** Whether the rider app offers cancellation: until the trip starts. */
export function canRiderCancelRide(ride: Ride | null | undefined): boolean {
  return ['RESERVED', 'SEARCHING', 'ACCEPTED', 'ARRIVED'].includes(ride?.status ?? '');
}
