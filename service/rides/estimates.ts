// What a trip would cost, and which drivers are near.
import { z } from 'zod';
import { position, time } from '../base/fields.ts';
import type { Resource } from '../base/routes.ts';
import { setting } from '../base/state.ts';
import { checkOffered, vehicleKey } from '../vehicles.ts';
import { freeDriversNear } from './matching.ts';
import { APP_FEES, fareFor, newCharges, priceSummaryOf } from './prices.ts';
import { quoteFor } from './quotes.ts';
import { VAT_PERCENT } from './rideView.ts';
import { isLongDistance, tripThrough } from './trips.ts';

/**
 * Prices a trip before it is booked, for one or several vehicle types, and counts the free drivers
 * around a pickup. Both price routes check that the types are offered and then share one function,
 * which measures the trip, derives the fare and issues a quote token for it. Points may carry
 * extra fields, while the request around them is strict.
 */
const point = z.looseObject(position);
const trip = {
  pickup: point,
  dropoff: point,
  intermediateDestination: point.nullish(),
  scheduledAt: time.nullish(),
  serviceKey: z.literal('RIDE').optional(),
};
type TripToEstimate = z.infer<z.ZodObject<typeof trip>>;

/** With `confirmed: false` all estimates are guesses, and the apps must not book with them. */
const routing = setting('routing', z.strictObject({ confirmed: z.boolean() }), { confirmed: true });

export const rideEstimates: Resource = {
  routes({ rider }) {
    rider.post('/rides/estimate', { body: z.strictObject({ ...trip, vehicleType: vehicleKey }) }, ({ body }) => {
      checkOffered([body.vehicleType]);
      return estimateFor(body.vehicleType, body);
    });

    rider.post(
      '/rides/estimate-multi',
      { body: z.strictObject({ ...trip, vehicleTypes: z.array(vehicleKey).min(1) }) },
      ({ body }) => {
        checkOffered(body.vehicleTypes);
        const estimates = body.vehicleTypes.map((key) => estimateFor(key, body));
        // The common distance and duration are those of the first type asked for. The schema
        // demands at least one type, so this element exists.
        const [{ distanceKm, durationMin }] = estimates;
        return { estimates, distanceKm, durationMin, routeSource: 'routing' };
      },
    );

    rider.post(
      '/rides/nearby-availability',
      {
        body: z.strictObject({
          pickup: z.strictObject(position),
          vehicleTypes: z.array(vehicleKey).min(1),
          preferredFuelType: z.string().nullable(),
        }),
      },
      ({ body: { pickup, vehicleTypes, preferredFuelType } }) => ({
        availability: vehicleTypes.map((vehicleType) => ({
          vehicleType,
          onlineDriverCount: freeDriversNear(pickup, vehicleType, preferredFuelType).length,
        })),
      }),
    );
  },
};

function estimateFor(vehicleType: string, points: TripToEstimate) {
  // Drops a stop that is null or left out and keeps the order of travel. A trip without a stop has
  // two points, otherwise three.
  const stops = [points.pickup, points.intermediateDestination, points.dropoff].filter((stop) => stop != null);
  const trip = tripThrough(stops, vehicleType);
  // Takes the fare out of the rest, so that the spread below doesn't add `fareVnd` to the answer.
  // It goes out under the names the apps read.
  const { fareVnd, ...fare } = fareFor(vehicleType, trip);
  // Only the fare goes into the charges, so no voucher or wallet amount is considered, and the
  // customer's total equals the fare. The token is made from the same type and fare that are
  // shown. Switching `routing.confirmed` off changes nothing but `durationSource`, and the numbers
  // remain the same. Fields written after a spread win over fields of the same name in it.
  return {
    vehicleType,
    priceSummary: priceSummaryOf(newCharges(fareVnd)),
    ...trip,
    ...fare,
    durationSource: routing.confirmed ? 'ROUTE' : 'ESTIMATED',
    billableDurationMin: trip.durationMin,
    fareQuoteToken: quoteFor(vehicleType, fareVnd),
    fareAmount: fareVnd,
    customerPaysTotal: fareVnd,
    fareRoundingStage: 'AFTER_DISCOUNT',
    voucherBasis: 'afterSurge',
    vatIncluded: true,
    includedVatPercent: VAT_PERCENT,
    longDistance: isLongDistance(trip),
    networkFee: 0,
    ...APP_FEES,
  };
}
