// The steps of a ride, for drivers, tests and the autopilot alike.
import { timeText } from '../base/clock.ts';
import { bookOnDriver, payFromReward } from '../wallets.ts';
import { priceSummaryOf } from './prices.ts';
import { type Ride, setStatus } from './ride.ts';
import { tellOfStep } from './rideNotices.ts';
import { announce } from './rideView.ts';
import { driverHasTime } from './schedule.ts';

export function arriveAtPickup(ride: Ride) {
  ride.arrivedAt = timeText();
  return step(ride, 'ARRIVED');
}

export function startTrip(ride: Ride) {
  ride.startedAt = timeText();
  return step(ride, 'ON_RIDE');
}

export function arriveAtStop(ride: Ride) {
  ride.intermediateDestinationArrivedAt = timeText();
  announce(ride);
  return ride;
}

export function arriveAtDropoff(ride: Ride) {
  ride.arrivedDropoffAt = timeText();
  return step(ride, 'ARRIVED_DROPOFF');
}

/** Ends a ride that is paid: books the money, and offers the driver other rides. */
export function completeRide(ride: Ride) {
  const { driverNetVnd, walletPaidVnd, cashDueVnd } = priceSummaryOf(ride.charges);
  payFromReward(ride.riderId, walletPaidVnd, `Thanh toán chuyến ${ride.dropoff.address}`);
  ride.completedAt = timeText();
  step(ride, 'COMPLETED');
  if (ride.driverId === null) return ride;

  const owedVnd = (driverNetVnd ?? 0) - cashDueVnd; // the driver already has the cash
  const description = `Chuyến đến ${ride.dropoff.address}`;
  bookOnDriver(ride.driverId, owedVnd < 0 ? 'FEE_DEDUCTION' : 'RIDE_PAYMENT', owedVnd, description);
  driverHasTime(ride.driverId);
  return ride;
}

function step(ride: Ride, status: Ride['status']) {
  setStatus(ride, status);
  announce(ride);
  tellOfStep(ride);
  return ride;
}
