// Moving the pickup or the drop-off of a running ride, with a price that the rider sees first.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { haversineKm } from '../../src/core/geo/geoMath.ts';
import { now, timeText } from '../base/clock.ts';
import { position } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { charge, chargesWith } from './charges.ts';
import { type Charges, fareFor, priceSummaryOf, totalOf } from './prices.ts';
import { type Place, type Ride, rideOf, setStatus, stopsOf } from './ride.ts';
import { tellDriver } from './rideNotices.ts';
import { announce, rideFor } from './rideView.ts';
import { type Trip, tripThrough } from './trips.ts';

/**
 * Added for each change of drop-off, on top of earlier ones: two changes make 10,000. Moving the
 * pickup adds no fee.
 */
const CHANGE_FEE_VND = 5_000;
const QUOTE_LASTS_MS = 2 * 60_000;
/**
 * One metre, since the distances are in kilometres.
 */
const SAME_PLACE_KM = 0.001;

type End = 'pickup' | 'dropoff';

/** The price that the rider was shown for moving the pickup or the drop-off to one place. */
interface Quote {
  end: End;
  place: Place;
  trip: Trip;
  charges: Charges;
  /**
   * Epoch milliseconds; from this moment on the quote is refused.
   */
  expiresAt: number;
}

/**
 * A ride can have several open quotes at once, one for each preview. Redeeming one of them removes
 * them all.
 */
const state = keep('locationQuotes', () => ({ quotes: new Map<string, Map<string, Quote>>() })); // by ride and token

const pickup = { pickupLat: position.lat, pickupLng: position.lng, pickupAddress: z.string().min(1) };
const dropoff = { dropoffLat: position.lat, dropoffLng: position.lng, dropoffAddress: z.string().min(1) };
const quoteToken = z.string().min(1).optional();

export const rideChanges: Resource = {
  routes({ rider }) {
    // Uses the same rule as the change itself, so the app's answer and a later refusal agree while
    // the status stays the same.
    rider.get('/rides/:id/change-dropoff-policy', {}, ({ account, params }) => ({
      allowed: whyNot(rideOf(account, params.id), 'dropoff') === null,
    }));

    rider.post(
      '/rides/:id/change-pickup',
      {
        body: z.union([
          z.strictObject({ ...pickup, preview: z.literal(true) }),
          z.strictObject({ ...pickup, quoteToken }),
        ]),
      },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        const place = { lat: body.pickupLat, lng: body.pickupLng, address: body.pickupAddress };
        // The two body shapes are strict, so a request is either a preview or a change; one with
        // both preview and quoteToken matches neither.
        if ('preview' in body) return quoteFor(ride, 'pickup', place);
        moveEnd(ride, 'pickup', place, body.quoteToken);
        return rideFor(account, ride);
      },
    );

    rider.post('/rides/:id/change-dropoff/preview', { body: z.strictObject(dropoff) }, ({ account, params, body }) =>
      quoteFor(rideOf(account, params.id), 'dropoff', dropoffOf(body)),
    );

    rider.post(
      '/rides/:id/change-dropoff',
      { body: z.strictObject({ ...dropoff, quoteToken }) },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        moveEnd(ride, 'dropoff', dropoffOf(body), body.quoteToken);
        return rideFor(account, ride);
      },
    );
  },
};

const dropoffOf = (body: { dropoffLat: number; dropoffLng: number; dropoffAddress: string }): Place => ({
  lat: body.dropoffLat,
  lng: body.dropoffLng,
  address: body.dropoffAddress,
});

export function quoteFor(ride: Ride, end: End, place: Place) {
  checkMovable(ride, end);
  const previousTotalVnd = totalOf(ride.charges);
  // Nothing to pay and nothing to redeem, so no token is given. moveEnd accepts this case without
  // one.
  if (isSamePlace(ride[end], place)) {
    const priceSummary = priceSummaryOf(ride.charges);
    return { unchanged: true, priceSummary, differenceVnd: 0, previousTotalVnd, changeFeeVnd: 0 };
  }

  // The whole route is computed again with one end replaced, keeping the other stops. The fare
  // uses the surge multiplier stored at booking, so a change does not bring in a new surge.
  const trip = tripThrough(stopsOf({ ...ride, [end]: place }), ride.vehicleType);
  const { fareVnd } = fareFor(ride.vehicleType, trip, ride.surgeMultiplier);
  const changeFeeVnd = end === 'dropoff' ? CHANGE_FEE_VND : 0;
  // Builds on the fees already charged: after one earlier change the ride carries 5,000, and this
  // quote makes it 10,000.
  const dropoffChangeFeeVnd = ride.charges.dropoffChangeFeeVnd + changeFeeVnd;
  // For a ride paid from the reward wallet this also works out the wallet part again, up to what
  // is held plus what is available.
  const charges = chargesWith(ride, { fareVnd, dropoffChangeFeeVnd });

  const token = randomUUID();
  const expiresAt = now() + QUOTE_LASTS_MS;
  const quotes = state.quotes.get(ride.id) ?? new Map();
  state.quotes.set(ride.id, quotes.set(token, { end, place, trip, charges, expiresAt }));
  // The difference is negative when the new route is cheaper. From 50,000 to 62,000 it is 12,000,
  // with the change fee already inside.
  return {
    unchanged: false,
    priceSummary: priceSummaryOf(charges),
    differenceVnd: totalOf(charges) - previousTotalVnd,
    previousTotalVnd,
    changeFeeVnd,
    quoteToken: token,
    expiresAt: timeText(expiresAt),
  };
}

export function moveEnd(ride: Ride, end: End, place: Place, token: string | undefined) {
  // Checked again although the preview did so, because the ride may have moved on since: a pickup
  // quoted before the start cannot be used after it.
  checkMovable(ride, end);
  if (token === undefined && isSamePlace(ride[end], place)) return;
  // Trip and charges come from the quote and are not computed again, so the rider pays the amount
  // shown.
  const { trip, charges } = redeemQuote(ride, end, place, token);
  ride.trip = trip;
  // Holds or gives back the difference in the wallet part against the current charges, so it must
  // run while the ride still has the old ones.
  charge(ride, charges);
  if (end === 'pickup') movePickup(ride, place);
  else moveDropoff(ride, place);
  announce(ride);
}

function movePickup(ride: Ride, place: Place) {
  ride.pickup = place;
  // This time also marks the one allowed pickup change; whyNot refuses another once it is set.
  ride.pickupChangedAt = timeText();
  // The driver has to confirm arrival again at the new place, and a no-show cannot be reported
  // until then.
  if (ride.status === 'ARRIVED') {
    ride.arrivedAt = null; // the driver is at the old pickup
    setStatus(ride, 'ACCEPTED');
  }
  tellDriver(ride, { type: 'PICKUP_CHANGED', title: 'Khách đổi điểm đón', body: place.address });
}

function moveDropoff(ride: Ride, place: Place) {
  ride.dropoffChangedAt = timeText();
  // Recorded before ride.dropoff is overwritten, because the entry keeps the old place as
  // previous. Numbers start at 1.
  ride.dropoffChanges.push({
    changeNumber: ride.dropoffChanges.length + 1,
    changedAt: ride.dropoffChangedAt,
    previous: ride.dropoff,
    next: place,
  });
  ride.dropoff = place;
  tellDriver(ride, { type: 'DROPOFF_CHANGED', title: 'Khách đổi điểm đến', body: place.address });
}

/** The quote, if it is for this change. Ends all quotes of the ride, because its price changes now. */
function redeemQuote(ride: Ride, end: End, place: Place, token: string | undefined): Quote {
  const quote = state.quotes.get(ride.id)?.get(token ?? '');
  // The token alone is not enough: the end and the place must match the quote, so a price for a
  // short move cannot be used for a long one.
  const isForThis = quote?.end === end && isSamePlace(quote.place, place);
  if (!isForThis || quote.expiresAt <= now()) refuse(409, 'Giá đổi điểm đã hết hạn. Vui lòng xem lại giá mới.');
  // Reached only after the checks, so a refused attempt leaves the ride's quotes usable until they
  // expire.
  state.quotes.delete(ride.id);
  return quote;
}

function checkMovable(ride: Ride, end: End) {
  const reason = whyNot(ride, end);
  if (reason) refuse(409, reason);
}

/**
 * Returns the reason for a refusal, or null when the move is allowed. The drop-off can move until
 * the trip is over, any number of times; the pickup only before the trip starts, and once.
 */
function whyNot({ status, pickupChangedAt }: Ride, end: End): string | null {
  const isBeforeTrip = status === 'ACCEPTED' || status === 'ARRIVED';
  if (end === 'dropoff') return isBeforeTrip || status === 'ON_RIDE' ? null : 'Chuyến đi không còn đổi được điểm đến.';
  if (!isBeforeTrip) return 'Chuyến đi không còn đổi được điểm đón.';
  return pickupChangedAt === null ? null : 'Mỗi chuyến chỉ đổi điểm đón được một lần.';
}

/**
 * Compares coordinates only. A different address text at the same point is the same place.
 */
const isSamePlace = (a: Place, b: Place) => haversineKm(a, b) <= SAME_PLACE_KM;
