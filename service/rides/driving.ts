// The driver's steps: from taking a ride to its payment.
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import { haversineKm, type LatLng } from '../../src/core/geo/geoMath.ts';
import { now } from '../base/clock.ts';
import { position, time, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { declineOffer } from './dispatch.ts';
import { findOffer, latestOffer } from './offers.ts';
import { findRide, type Place, type Ride, rideOf } from './ride.ts';
import { rideFor, shownSummary } from './rideView.ts';
import { arriveAtDropoff, arriveAtPickup, arriveAtStop, completeRide, startTrip } from './steps.ts';
import { acceptRide } from './taking.ts';
import { noShowPolicy } from './waiting.ts';

/**
 * Takes a driver through a ride, one request per step, and refuses a step whose view of the ride
 * is out of date. Each handler finds the ride, compares its status and what the app last saw with
 * the present record, and only then hands over to the function that changes the ride. The answer
 * is the ride as this account may see it, so the app can replace its copy. The checks refuse by
 * not returning, so the change after them is never reached.
 */
const FAR_AWAY_M = 300;
const OLDEST_POSITION_MS = 45_000; // at most 30 s old when it is sent, plus the time of the request

/**
 * Spread into the bodies of the arrival steps. `sampledAt` is in milliseconds, as it is subtracted
 * from the service's clock.
 */
const fix = {
  ...position,
  heading: z.number().nullish(),
  accuracy: z.number().nonnegative(),
  sampledAt: z.number(),
};
const confirmFarAway = z.boolean();
/**
 * May be null but not left out, so the app has to state that it knows of no change.
 */
const pickupChangedAt = time.nullable();

export const rideDriving: Resource = {
  routes({ driver, signedIn }) {
    driver.post('/offers/:offerId/accept', {}, ({ account, params }) => {
      const offer = findOffer(params.offerId);
      // An unknown offer and one sent to another driver get the same answer, because the id of a
      // missing offer is undefined and never equals the account's.
      if (offer?.driverId !== account.id) refuse(409, 'Chuyến này không được gửi cho bạn.', 'OFFER_GONE');
      acceptRide(account, offer.ride);
      return rideFor(account, offer.ride);
    });

    driver.post('/rides/:id/accept', {}, ({ account, params }) => {
      const ride = findRide(params.id) ?? refuse(404, 'Không tìm thấy chuyến đi.');
      acceptRide(account, ride);
      return rideFor(account, ride);
    });

    driver.post(
      '/rides/:id/skip',
      { body: z.strictObject({ offerId: z.string().optional() }) },
      ({ account, params, body }) => {
        const ride = findRide(params.id);
        const offer = ride && latestOffer(account.id, ride);
        // Skipping too late is no error and simply answers false. The id protects a newer offer of
        // the same ride: if the app skips offer A while B is the latest, B stays open. Without an
        // id the latest one is meant.
        const isOpen = offer?.outcome === 'OPEN' && (body.offerId === undefined || body.offerId === offer.id);
        // Also records the driver as having declined and passes the ride to the next candidate.
        if (isOpen) declineOffer(offer);
        return { skipped: isOpen };
      },
    );

    driver.post(
      '/rides/:id/arrived',
      { body: z.strictObject({ ...fix, confirmFarAway, pickupChangedAt }) },
      ({ account, params, body, request }) => {
        const ride = rideOf(account, params.id);
        // The status comes first, so that a driver with an outdated screen hears of that and isn't
        // asked about the distance for a step that is no longer possible.
        checkStatus(ride, 'ACCEPTED');
        checkPickup(ride, body.pickupChangedAt);
        checkDistance(request, body, ride.pickup, 'CONFIRM_FAR_FROM_PICKUP', 'điểm đón');
        return rideFor(account, arriveAtPickup(ride));
      },
    );

    driver.post(
      '/rides/:id/start',
      { body: z.strictObject({ position: z.strictObject(fix).omit({ heading: true }).optional(), pickupChangedAt }) },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        checkStatus(ride, 'ARRIVED');
        checkPickup(ride, body.pickupChangedAt);
        return rideFor(account, startTrip(ride));
      },
    );

    driver.post(
      '/rides/:id/arrived-intermediate-destination',
      {
        body: z.strictObject({ ...fix, confirmFarAway, expectedDestination: z.strictObject(position).optional() }),
      },
      ({ account, params, body, request }) => {
        const ride = rideOf(account, params.id);
        checkStatus(ride, 'ON_RIDE');
        const stop = ride.intermediateDestination;
        // A stop can be reached once. A second tap finds the arrival time set and is refused, so
        // it can't overwrite the first.
        if (!stop || ride.intermediateDestinationArrivedAt) refuse(409, 'Chuyến đi không có điểm dừng nào phía trước.');
        checkDestination(stop, body.expectedDestination);
        checkDistance(request, body, stop, 'CONFIRM_FAR_FROM_INTERMEDIATE_DESTINATION', 'điểm đến 1');
        return rideFor(account, arriveAtStop(ride));
      },
    );

    driver.post(
      '/rides/:id/arrived-dropoff',
      {
        body: z.strictObject({
          ...fix,
          confirmFarAway,
          expectedDestination: z.strictObject({ ...position, changeCount: z.number().int().nonnegative() }),
        }),
      },
      ({ account, params, body, request }) => {
        const ride = rideOf(account, params.id);
        checkStatus(ride, 'ON_RIDE');
        checkDestination(ride.dropoff, body.expectedDestination);
        // Coordinates alone would miss a dropoff that was moved away and back again. The place is
        // then the same but the count has gone from 0 to 2, and the driver has to look at the ride
        // again.
        if (body.expectedDestination.changeCount !== ride.dropoffChanges.length) refuseOldDestination();
        checkDistance(request, body, ride.dropoff, 'CONFIRM_FAR_FROM_DROPOFF', 'điểm đến');
        return rideFor(account, arriveAtDropoff(ride));
      },
    );

    driver.post(
      '/rides/:id/complete',
      {
        body: z.strictObject({ cashCollected: z.boolean(), bankTransferReceived: z.boolean(), expectedTotalVnd: vnd }),
      },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        checkStatus(ride, 'ARRIVED_DROPOFF');
        // The total must have been published first, otherwise there is no agreed sum to compare or
        // collect.
        if (!ride.paymentSummaryReadyAt) refuse(409, 'Vui lòng xác nhận tổng tiền trước khi hoàn tất.');
        const { customerPaysTotalVnd, requiresCashConfirmation } = shownSummary(ride);
        // The app sends the total it displayed. If the sum has changed since, the driver would
        // confirm money that was never shown, so this comes before both confirmations.
        if (body.expectedTotalVnd !== customerPaysTotalVnd) {
          refuse(409, 'Tổng tiền vừa thay đổi. Vui lòng kiểm tra lại.', 'RIDE_PAYMENT_TOTAL_CHANGED');
        }
        if (requiresCashConfirmation && !body.cashCollected) refuse(409, 'Vui lòng xác nhận đã thu tiền mặt.');
        // A total of 0, for instance when a discount covers the whole fare, leaves no transfer to
        // wait for.
        const awaitsTransfer = ride.paymentMethod === 'BANK_TRANSFER' && customerPaysTotalVnd > 0;
        if (awaitsTransfer && !body.bankTransferReceived) {
          refuse(409, 'Vui lòng xác nhận đã nhận tiền chuyển khoản.');
        }
        return rideFor(account, completeRide(ride));
      },
    );

    // Open to any signed-in account that rideOf accepts for this ride, not to drivers alone.
    signedIn.get('/rides/:id/cancellation-policy', {}, ({ account, params }) =>
      noShowPolicy(rideOf(account, params.id)),
    );
  },
};

function checkStatus(ride: Ride, expected: Ride['status']) {
  if (ride.status !== expected) refuse(409, 'Trạng thái chuyến đi vừa thay đổi. Vui lòng kiểm tra lại.');
}

/**
 * A strict comparison in which two nulls match. A first change of the pickup, which the app still
 * reports as null, is therefore caught.
 */
function checkPickup(ride: Ride, seenChangeAt: string | null) {
  if (seenChangeAt !== ride.pickupChangedAt) refuse(409, 'Khách vừa đổi điểm đón. Vui lòng kiểm tra lại.');
}

/**
 * Compares exactly, so the app must send back the coordinates it got with the ride and not the
 * driver's own position. If the app sends none, the check is passed over.
 */
function checkDestination(present: Place, seen: LatLng | undefined) {
  if (seen && (seen.lat !== present.lat || seen.lng !== present.lng)) refuseOldDestination();
}

/**
 * The return type `never` tells the compiler that callers don't continue after it.
 */
function refuseOldDestination(): never {
  refuse(409, 'Khách vừa đổi điểm đến. Vui lòng kiểm tra lại.');
}

function checkDistance(
  request: FastifyRequest,
  body: LatLng & { sampledAt: number; confirmFarAway: boolean },
  place: Place,
  code: string,
  name: string,
) {
  // Stays ahead of the early return below, so confirming a far arrival still needs a recent
  // position.
  if (now() - body.sampledAt > OLDEST_POSITION_MS) refuseFaulty(request, 'The position is older than 30 s.');
  // The rounded value is what counts: 0.3004 km becomes 300 m and passes, 0.3006 km becomes 301 m
  // and raises the question.
  const metres = Math.round(haversineKm(body, place) * 1_000);
  if (metres <= FAR_AWAY_M || body.confirmFarAway) return;
  // The code marks this refusal as a question. The same request with `confirmFarAway` set to true
  // gets past it.
  refuse(409, `Bạn đang cách ${name} ${distanceText(metres)}. Bạn vẫn muốn xác nhận đã tới?`, code);
}

/**
 * Gives 850 as "850 m" and 1240 as "1,2 km", with the decimal comma of Vietnamese.
 */
const distanceText = (metres: number) =>
  metres < 1_000 ? `${metres} m` : `${(metres / 1_000).toFixed(1).replace('.', ',')} km`;
