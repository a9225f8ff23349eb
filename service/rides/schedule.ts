// Reservations: drivers are invited to hold them, and in time they become a driver's next ride or a search.
import { accountById } from '../base/accounts.ts';
import { after, now, timeText } from '../base/clock.ts';
import { keep } from '../base/state.ts';
import { allDrivers, type Driver, driverOf } from '../drivers.ts';
import { offerWaitingRides, startSearch } from './dispatch.ts';
import { hasRoomForOffer, takes } from './matching.ts';
import { latestOffer, offerRide, withdrawOffers } from './offers.ts';
import { assign, isRunning, openRidesOf, type Ride, setStatus } from './ride.ts';
import { announce } from './rideView.ts';

const LOCK_BEFORE_MS = 45 * 60_000;
const DISPATCH_BEFORE_MS = 30 * 60_000;

const state = keep('reservations', () => ({ waiting: new Set<Ride>() })); // without a driver

export function planReservation(ride: Ride) {
  after(timeUntil(ride, LOCK_BEFORE_MS), () => lockReservation(ride));
  after(timeUntil(ride, DISPATCH_BEFORE_MS), () => dispatchReservation(ride));
  inviteDrivers(ride);
}

/** The reservation is from now on the next ride of the driver who holds it. */
export function lockReservation(ride: Ride) {
  if (ride.status !== 'RESERVED' || ride.scheduledPhase !== 'OWNER_HELD') return;
  ride.scheduledPhase = 'OWNER_LOCKED';
  announce(ride);
}

/** Its driver does not come: others are asked. */
export function releaseReservation(ride: Ride) {
  const formerDriverId = ride.driverId;
  assign(ride, null);
  ride.scheduledPhase = null;
  announce(ride, formerDriverId);
  if (timeUntil(ride, DISPATCH_BEFORE_MS) > 0) inviteDrivers(ride);
  else dispatchReservation(ride);
}

/** The driver came online or finished a ride: his next one begins, and he hears of those that wait for somebody. */
export function driverHasTime(driverId: string) {
  startDueReservation(driverId);
  const account = accountById(driverId);
  if (!account) return;
  const driver = driverOf(account);
  offerWaitingRides(driver);
  for (const ride of state.waiting) invite(ride, driver);
}

function startDueReservation(driverId: string) {
  const held = openRidesOf(driverId);
  const due = held.find((ride) => ride.status === 'RESERVED' && timeUntil(ride, DISPATCH_BEFORE_MS) === 0);
  if (!due || held.some(isRunning)) return;
  due.scheduledPhase = 'OWNER_LOCKED';
  due.acceptedAt = timeText();
  setStatus(due, 'ACCEPTED');
  announce(due);
}

function dispatchReservation(ride: Ride) {
  if (ride.status !== 'RESERVED') return;
  if (ride.driverId !== null) return startDueReservation(ride.driverId);
  state.waiting.delete(ride);
  withdrawOffers(ride);
  setStatus(ride, 'SEARCHING');
  announce(ride);
  startSearch(ride);
}

function inviteDrivers(ride: Ride) {
  state.waiting.add(ride);
  for (const driver of allDrivers()) invite(ride, driver);
}

function invite(ride: Ride, driver: Driver) {
  if (ride.status !== 'RESERVED' || ride.driverId !== null) {
    state.waiting.delete(ride);
    return;
  }
  const account = accountById(driver.accountId);
  const lastsMs = timeUntil(ride, DISPATCH_BEFORE_MS);
  const wasInvited = latestOffer(driver.accountId, ride) !== null;
  if (!account || !driver.isOnline || wasInvited || lastsMs === 0) return;
  if (hasRoomForOffer(account.id) && takes(driver, ride)) {
    offerRide(ride, account, { source: 'OWNER', lastsMs, onLapse: () => {} });
  }
}

const timeUntil = ({ scheduledAt }: Ride, beforeMs: number) =>
  Math.max(0, Date.parse(scheduledAt ?? '') - beforeMs - now());
