// A simulated driver for every ride that no signed-in driver is offered: he comes, drives the route and completes it.
import { z } from 'zod';
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { after, timeText } from '../base/clock.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { unansweredSearches } from './dispatch.ts';
import { arriveAtDropoff, arriveAtPickup, arriveAtStop, completeRide, startTrip } from './driving.ts';
import { publishTotal } from './fees.ts';
import { reportDriverPosition } from './positions.ts';
import type { Ride } from './ride.ts';
import { simulatedDriverFor } from './simulatedDrivers.ts';
import { giveRide } from './taking.ts';
import { driveBetween } from './trips.ts';

const LOOK_MS = 3_000; // long enough to see the search on the rider's phone
const TICK_MS = 1_000;
const PAUSE_MS = 4_000;
const START_AWAY = { lat: 0.006, lng: -0.004 }; // where he is when he accepts, seen from the pickup

const state = keep('autopilot', () => ({ on: false, speed: 10 }));

export const rideAutopilot: Resource = {
  routes({ local }) {
    local.patch(
      '/__local/autopilot',
      { body: z.strictObject({ on: z.boolean(), speed: z.number().positive().optional() }) },
      ({ body }) => {
        const wasOn = state.on;
        Object.assign(state, body);
        if (state.on && !wasOn) after(LOOK_MS, lookForRides);
        return state;
      },
    );
  },
};

function lookForRides() {
  if (!state.on) return;
  for (const ride of unansweredSearches()) {
    const from = { lat: ride.pickup.lat + START_AWAY.lat, lng: ride.pickup.lng + START_AWAY.lng };
    const driver = simulatedDriverFor(ride);
    giveRide(ride, driver);
    drive(ride, driver.id, from);
  }
  after(LOOK_MS, lookForRides);
}

/** The way to the next stop. */
interface Leg {
  to: LatLng;
  positionAfter: (seconds: number) => LatLng;
  drivenSec: number;
}

/** One moment of the drive after the other, until the ride is over or no longer his. */
function drive(ride: Ride, driverId: string, position: LatLng, leg: Leg | null = null) {
  if (ride.driverId !== driverId) return;
  const target = nextStop(ride);
  if (target && position !== target) {
    const isNewWay = leg?.to !== target; // the rider may change his mind
    const present = isNewWay
      ? { to: target, positionAfter: driveBetween(position, target, ride.vehicleType), drivenSec: 0 }
      : leg;
    const drivenSec = present.drivenSec + (TICK_MS / 1_000) * state.speed;
    const next = present.positionAfter(drivenSec);
    reportDriverPosition(ride, { lat: next.lat, lng: next.lng, observedAt: timeText() });
    after(TICK_MS, () => drive(ride, driverId, next, { ...present, drivenSec }));
  } else if (takeNextStep(ride)) {
    after(PAUSE_MS, () => drive(ride, driverId, position));
  }
}

/** Where he has to drive now; null while the ride stands still. */
function nextStop(ride: Ride): LatLng | null {
  if (ride.status === 'ACCEPTED') return ride.pickup;
  if (ride.status !== 'ON_RIDE') return null;
  return ride.intermediateDestinationArrivedAt ? ride.dropoff : (ride.intermediateDestination ?? ride.dropoff);
}

/** Confirms what comes next where he stands; false when nothing is left to do. */
function takeNextStep(ride: Ride): boolean {
  switch (ride.status) {
    case 'ACCEPTED':
      arriveAtPickup(ride);
      return true;
    case 'ARRIVED':
      startTrip(ride);
      return true;
    case 'ON_RIDE':
      if (nextStop(ride) === ride.dropoff) arriveAtDropoff(ride);
      else arriveAtStop(ride);
      return true;
    case 'ARRIVED_DROPOFF':
      if (ride.paymentSummaryReadyAt) completeRide(ride);
      else publishTotal(ride);
      return true;
    default:
      return false;
  }
}
