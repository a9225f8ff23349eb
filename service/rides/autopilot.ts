// A simulated driver for every ride that no signed-in driver is offered: they come, drive the route and complete it.
import { z } from 'zod';
import { after, timeText } from '../base/clock.ts';
import type { Resource } from '../base/routes.ts';
import { unansweredSearches } from './dispatch.ts';
import { publishTotal } from './fees.ts';
import { reportDriverPosition } from './positions.ts';
import type { Ride } from './ride.ts';
import { autopilot, simulatedDriverFor, waitingPlaceNear } from './simulatedDrivers.ts';
import { arriveAtDropoff, arriveAtPickup, arriveAtStop, completeRide, startTrip } from './steps.ts';
import { giveRide } from './taking.ts';
import { driveOn, nextStop, type Vehicle, vehicleAt } from './vehicle.ts';

const LOOK_MS = 3_000; // long enough to see the search on the rider's phone
const TICK_MS = 1_000;
const PAUSE_MS = 4_000;

let stopLooking = () => {};

export const rideAutopilot: Resource = {
  routes({ local }) {
    local.patch(
      '/__local/autopilot',
      { body: z.strictObject({ on: z.boolean(), speed: z.number().positive().optional() }) },
      ({ body }) => {
        Object.assign(autopilot, body);
        stopLooking();
        if (autopilot.on) stopLooking = after(LOOK_MS, lookForRides);
        return autopilot;
      },
    );
  },
};

function lookForRides() {
  for (const ride of unansweredSearches()) {
    giveRide(ride, simulatedDriverFor(ride));
    drive(ride, ride.acceptedAt, vehicleAt(waitingPlaceNear(ride.pickup)));
  }
  stopLooking = after(LOOK_MS, lookForRides);
}

/** Moves the simulated driver every second, until the ride has ended or another driver has it. */
function drive(ride: Ride, acceptedAt: string | null, before: Vehicle) {
  if (ride.acceptedAt !== acceptedAt) return;
  const vehicle = driveOn(ride, before, (TICK_MS / 1_000) * autopilot.speed);
  if (vehicle !== before) {
    const { lat, lng } = vehicle.position;
    reportDriverPosition(ride, { lat, lng, observedAt: timeText() });
    after(TICK_MS, () => drive(ride, acceptedAt, vehicle));
  } else if (takeNextStep(ride)) {
    after(PAUSE_MS, () => drive(ride, acceptedAt, vehicle));
  }
}

/** Confirms the next step at the place reached; false when nothing is left to do. */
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
