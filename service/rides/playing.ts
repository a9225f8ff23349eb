// Controls that play the other side of a ride.
import { z } from 'zod';
import { accountById, findAccount } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { phone, position, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { type CallStep, callStep, isCallStep, playCall } from '../calls/playing.ts';
import { type ChatStep, chatSteps, isChatStep, playChat } from '../chat/playing.ts';
import { cancelAsDriver, cancelAsRider } from './cancelling.ts';
import { moveEnd, quoteFor } from './changes.ts';
import { giveUp, stopSearch } from './dispatch.ts';
import { cancelRide } from './endings.ts';
import { publishTotal } from './fees.ts';
import { reportDriverPosition, requestRiderPosition, shareRiderPosition } from './positions.ts';
import { findRide, type Ride } from './ride.ts';
import { announce, rideFor, rideOverrides } from './rideView.ts';
import { driverHasTime, lockReservation } from './schedule.ts';
import { simulatedDriverFor } from './simulatedDrivers.ts';
import { arriveAtDropoff, arriveAtPickup, arriveAtStop, completeRide, startTrip } from './steps.ts';
import { giveRide } from './taking.ts';

/**
 * The type parameter keeps the role as a literal type. With a plain string, Extract could not pick
 * the steps of one role out of Play.
 */
const as = <Role extends string>(role: Role) => ({ as: z.literal(role) });
const simpleStep = z.enum(['arrive', 'start', 'stop', 'dropoff', 'complete', 'cancel', 'requestLocation']);

/**
 * Three roles share the step cancel, so `as` has to tell them apart. The objects are strict: a
 * body with a field that its step does not know, such as lat with arrive, matches none of the ride
 * steps.
 */
const play = z.union([
  /** `phone` names the driver who accepts. Without it, a simulated driver does. */
  z.strictObject({ ...as('driver'), step: z.literal('accept'), phone: phone.optional() }),
  z.strictObject({ ...as('driver'), step: z.literal('move'), ...position }),
  z.strictObject({
    ...as('driver'),
    step: z.literal('publishPayment'),
    lines: z.array(z.strictObject({ id: z.string(), amountVnd: vnd.positive() })).optional(),
  }),
  z.strictObject({ ...as('driver'), step: simpleStep }),
  z.strictObject({ ...as('rider'), step: z.literal('cancel') }),
  z.strictObject({ ...as('rider'), step: z.enum(['changePickup', 'changeDropoff']), ...position, address: z.string() }),
  z.strictObject({ ...as('rider'), step: z.literal('shareLocation'), ...position }),
  z.strictObject({ ...as('operator'), step: z.enum(['endSearch', 'cancel', 'lock']) }),
  ...chatSteps,
  callStep,
]);
type Play = Exclude<z.infer<typeof play>, ChatStep | CallStep>;

export const ridePlaying: Resource = {
  routes({ local }) {
    local.post('/__local/rides/:id/play', { body: play }, ({ params, body }) => {
      const ride = findRide(params.id) ?? refuse(404, 'There is no such ride.');
      // Chat and call steps are sorted out first, which leaves only the steps of Play for the
      // branches by role.
      if (isChatStep(body)) playChat(ride, body);
      else if (isCallStep(body)) playCall(ride, body);
      else if (body.as === 'driver') playDriver(ride, body);
      else if (body.as === 'rider') playRider(ride, body);
      else playOperator(ride, body.step);
      // Whichever side has played, the answer is the ride as its rider gets it.
      const rider = accountById(ride.riderId);
      return rider && rideFor(rider, ride);
    });

    /** Overrides fields, for records that the service never makes by itself, such as a ride without a total. */
    local.patch('/__local/rides/:id', { body: z.record(z.string(), z.unknown()) }, ({ params, body }) => {
      const ride = findRide(params.id) ?? refuse(404, 'There is no such ride.');
      // Merges field by field with earlier overrides: priceSummary set by one request survives a
      // second that sets customerPaysTotal. The ride's record stays as it is, so overriding status
      // does not change what expectStatus checks.
      rideOverrides.rides.set(ride.id, { ...rideOverrides.rides.get(ride.id), ...body });
      announce(ride);
      return { ok: true };
    });
  },
};

function playDriver(ride: Ride, body: Extract<Play, { as: 'driver' }>) {
  switch (body.step) {
    case 'accept': {
      expectStatus(ride, 'SEARCHING', 'RESERVED');
      // Without a phone, a simulated driver is chosen for this ride. A phone that belongs to no
      // driver account ends in a 404 before the ride is given away.
      const driver = body.phone === undefined ? simulatedDriverFor(ride) : findAccount('driver', body.phone);
      return giveRide(ride, driver ?? refuse(404, `There is no driver ${body.phone}.`));
    }
    case 'move':
      // The position is built anew because the ride keeps the object and the event spreads it, and
      // `as` and `step` must not get in. No status is expected here: reportDriverPosition ignores
      // rides that are not running, and positions no later than the last one.
      return reportDriverPosition(ride, { lat: body.lat, lng: body.lng, observedAt: timeText() });
    case 'arrive':
      expectStatus(ride, 'ACCEPTED');
      return arriveAtPickup(ride);
    case 'start':
      expectStatus(ride, 'ARRIVED');
      return startTrip(ride);
    case 'stop':
      expectStatus(ride, 'ON_RIDE');
      return arriveAtStop(ride);
    case 'dropoff':
      expectStatus(ride, 'ON_RIDE');
      return arriveAtDropoff(ride);
    case 'publishPayment':
      expectStatus(ride, 'ARRIVED_DROPOFF');
      return publishTotal(ride, body.lines);
    case 'complete':
      expectStatus(ride, 'ARRIVED_DROPOFF');
      // Lets a caller go from dropoff straight to complete. If the total is already out, it is not
      // published again, so lines given with publishPayment are not followed by a second total
      // without them.
      if (!ride.paymentSummaryReadyAt) publishTotal(ride);
      return completeRide(ride);
    case 'requestLocation':
      // Needs no expectStatus, as requestRiderPosition itself refuses unless the status is
      // ACCEPTED or ARRIVED.
      return requestRiderPosition(ride);
    case 'cancel':
      // Asks for a driver instead of a certain status, so a reservation that a driver has already
      // taken passes too.
      if (ride.driverId === null) refuse(409, 'No driver has the ride.');
      return cancelAsDriver(ride, { reason: 'Tài xế huỷ' });
  }
}

function playRider(ride: Ride, body: Extract<Play, { as: 'rider' }>) {
  switch (body.step) {
    case 'cancel':
      return cancelAsRider(ride, { reason: 'Khách huỷ' });
    case 'shareLocation':
      // Outside ACCEPTED and ARRIVED, or without a driver, nothing is shared. That is no error:
      // the false it returns is dropped and the request still answers with the ride.
      return shareRiderPosition(ride, body);
    default: {
      const end = body.step === 'changePickup' ? 'pickup' : 'dropoff';
      const place = { lat: body.lat, lng: body.lng, address: body.address };
      // A change of place needs the token of a quote, so one is fetched for the same end and place
      // and used at once. The caller never sees the new price beforehand.
      return moveEnd(ride, end, place, quoteFor(ride, end, place).quoteToken);
    }
  }
}

function playOperator(ride: Ride, step: 'endSearch' | 'cancel' | 'lock') {
  if (step === 'lock') return lockReservation(ride);
  if (step === 'endSearch') {
    expectStatus(ride, 'SEARCHING');
    return giveUp(ride);
  }
  // The search is stopped before the ride is cancelled. Unlike endSearch, cancel has no expected
  // status here.
  stopSearch(ride);
  cancelRide(ride, { by: 'OPERATOR', reason: 'ADMIN_CANCELLED' });
  if (ride.driverId) driverHasTime(ride.driverId);
}

/**
 * Called before a step changes anything. Playing accept on a ride under way is refused with "The
 * ride is ON_RIDE, not SEARCHING or RESERVED."
 */
function expectStatus(ride: Ride, ...expected: Ride['status'][]) {
  if (!expected.includes(ride.status)) refuse(409, `The ride is ${ride.status}, not ${expected.join(' or ')}.`);
}
