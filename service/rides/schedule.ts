// Reservations. Drivers are invited to accept them. Some time before the pickup, a reservation becomes its driver's
// next ride or, if it has no driver, the search for one begins.
import { type Account, accountById } from '../base/accounts.ts';
import { after, now, timeText } from '../base/clock.ts';
import { keep } from '../base/state.ts';
import { allDrivers, type Driver, driverOf } from '../drivers.ts';
import { offerWaitingRides, startSearch } from './dispatch.ts';
import { canTake, endOffersWithoutRoom, hasRoomForOffer } from './matching.ts';
import { latestOffer, type Offer, offerRide, withdrawOffers } from './offers.ts';
import { assign, isRunning, openRidesOf, type Ride, setStatus } from './ride.ts';
import { tellDriver, tellOfStep, tellRider } from './rideNotices.ts';
import { announce, awaitsEligibility } from './rideView.ts';

const LOCK_BEFORE_MS = 45 * 60_000;
const DISPATCH_BEFORE_MS = 30 * 60_000;

const state = keep('reservations', () => ({ waiting: new Set<Ride>() })); // without a driver

export function planReservation(ride: Ride) {
  after(timeUntil(ride, LOCK_BEFORE_MS), () => lockReservation(ride));
  after(timeUntil(ride, DISPATCH_BEFORE_MS), () => dispatchReservation(ride));
  inviteDrivers(ride);
  tellRider(ride, { type: 'RIDE_SCHEDULED_CREATED', title: 'Đã đặt lịch đón', body: ride.pickup.address });
}

/** Makes the reservation the next ride of the driver who has accepted it. */
export function lockReservation(ride: Ride) {
  if (ride.status !== 'RESERVED' || ride.scheduledPhase !== 'OWNER_HELD') return;
  if (awaitsEligibility(ride)) {
    ride.cancelReason = 'Tìm tài xế thay người giữ lịch không còn đủ điều kiện.';
    return releaseReservation(ride);
  }
  ride.scheduledPhase = 'OWNER_LOCKED';
  announce(ride);
  if (ride.driverId !== null) endOffersWithoutRoom(ride.driverId);
}

/** Takes the reservation from its driver, and asks others. */
export function releaseReservation(ride: Ride) {
  const formerDriverId = ride.driverId;
  assign(ride, null);
  ride.scheduledPhase = null;
  announce(ride, formerDriverId);
  if (timeUntil(ride, DISPATCH_BEFORE_MS) > 0) inviteDrivers(ride);
  else dispatchReservation(ride);
}

/** For a driver who came online or finished a ride: starts their next ride, and offers them those without a driver. */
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
  tellOfStep(due);
  tellDriver(due, { type: 'RIDE_STATUS_UPDATED', title: 'Đã đến giờ đi đón khách', body: due.pickup.address });
  endOffersWithoutRoom(driverId);
}

function dispatchReservation(ride: Ride) {
  state.waiting.delete(ride);
  if (ride.status !== 'RESERVED') return;
  if (ride.driverId !== null) return startDueReservation(ride.driverId);
  withdrawOffers(ride);
  setStatus(ride, 'SEARCHING');
  announce(ride);
  tellRider(ride, {
    type: 'RIDE_SCHEDULED_DISPATCHING',
    title: 'Đang tìm tài xế cho lịch đón',
    body: ride.pickup.address,
  });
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
  const earlier = latestOffer(driver.accountId, ride)?.outcome;
  const hasAnswered = earlier === 'DECLINED' || earlier === 'ACCEPTED';
  if (!account || !driver.isOnline || earlier === 'OPEN' || hasAnswered) return;
  if (hasRoomForOffer(account.id) && canTake(driver, ride)) inviteTo(ride, account);
}

/** Invites a driver to accept the reservation. The invitation ends when the ordinary search begins. */
export function inviteTo(ride: Ride, driver: Account): Offer | null {
  const lastsMs = timeUntil(ride, DISPATCH_BEFORE_MS);
  return lastsMs === 0 ? null : offerRide(ride, driver, { source: 'OWNER', lastsMs, onLapse: () => {} });
}

const timeUntil = ({ scheduledAt }: Ride, beforeMs: number) =>
  Math.max(0, Date.parse(scheduledAt ?? '') - beforeMs - now());
