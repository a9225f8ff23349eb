// Estimates and bookings of parcels.
import { z } from 'zod';
import { addDeletionCheck } from '../account.ts';
import type { Account } from '../base/accounts.ts';
import { keyedBookings } from '../base/bookingKeys.ts';
import { now, timeText } from '../base/clock.ts';
import { position, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { tripThrough } from '../rides/trips.ts';
import { deliveryCalls, typedText } from './calls.ts';
import { capabilitiesFor, checkCanBeBooked, serviceLevel } from './capabilities.ts';
import { tellOrder } from './changing.ts';
import { instructionsFor, newLedger } from './codLedger.ts';
import { deliveryFee } from './fees.ts';
import { addOrder, findOrder, type OrderBooking, openOrdersOf } from './order.ts';
import { orderFor } from './orderView.ts';

/**
 * Minutes by service level. The estimate promises them and bookParcel counts the due time from
 * them, so both change together.
 */
const PICKUP_WITHIN_MIN = { INSTANT: 20, FOUR_HOUR: 60 };

const place = z.strictObject({ ...position, address: z.string().min(3) });
/**
 * Accepts 0 or +84, then 3, 5, 7, 8 or 9, then eight digits: 0912345678 and +84912345678 both
 * pass, 0212345678 does not.
 */
const contact = z.strictObject({ name: typedText(1, 100), phone: z.string().regex(/^(0|\+84)[35789][0-9]{8}$/) });
const length = z.number().positive().max(200);

/**
 * A plain object of fields and not yet a schema, so that estimate and booking can both spread it
 * and add the dimensions rule themselves.
 */
const parcel = {
  serviceLevel,
  pickup: place,
  dropoff: place,
  weightKg: z.number().positive().max(100),
  feePayer: z.enum(['SENDER', 'RECIPIENT']),
  allowBatch: z.boolean(),
  dimensions: z.strictObject({ lengthCm: length, widthCm: length, heightCm: length }).optional(),
  cod: z.strictObject({ mode: z.literal('DRIVER_ADVANCE'), amountVnd: vnd.positive().max(100_000_000) }).optional(),
};
type Parcel = z.infer<z.ZodObject<typeof parcel>>;

/**
 * Both or neither: allowBatch with dimensions passes, and so does no allowBatch without them. One
 * without the other is rejected.
 */
const hasDimensionsToShare = ({ allowBatch, dimensions }: Parcel) => allowBatch === (dimensions !== undefined);
const DIMENSIONS_TO_SHARE = 'dimensions come with allowBatch, and only then.';

const estimate = z.strictObject(parcel).refine(hasDimensionsToShare, DIMENSIONS_TO_SHARE);
const booking = z
  .strictObject({
    ...parcel,
    sender: contact,
    recipient: contact,
    description: typedText(2, 200),
    note: typedText(0, 200),
    expectedFeeVnd: vnd,
  })
  .refine(hasDimensionsToShare, DIMENSIONS_TO_SHARE);

const bookings = keyedBookings('deliveryBookings');

// Registered when the module is loaded. An account with an open order gets a reason against
// deletion, and null means no objection from here.
addDeletionCheck((account) => (openOrdersOf(account.id).length > 0 ? 'Bạn còn đơn giao hàng chưa kết thúc.' : null));

export const deliveryBooking: Resource = {
  routes(routes) {
    const { signedIn, rider } = deliveryCalls(routes);

    signedIn.get('/deliveries/capabilities', {}, ({ account }) => capabilitiesFor(account));

    rider.post('/deliveries/estimate', { body: estimate }, ({ account, body }) => {
      // The same check runs again in book, so a customer hears of an obstacle at the estimate and
      // cannot get past it by booking directly.
      checkCanBeBooked(account, { ...body, codAmountVnd: body.cod?.amountVnd ?? null });
      const { trip, feeVnd } = priceOf(body);
      // Zero when the sender pays. It goes into the instructions of a ledger made just for this
      // answer, which is not stored because no order exists yet.
      const recipientFeeVnd = body.feePayer === 'RECIPIENT' ? feeVnd : 0;
      return {
        feeVnd,
        ...trip,
        serviceLevel: body.serviceLevel,
        pickupWithinMin: PICKUP_WITHIN_MIN[body.serviceLevel],
        batchEligible: body.allowBatch,
        cod: body.cod
          ? {
              instructions: instructionsFor(newLedger(body.cod.amountVnd), { status: 'SEARCHING', recipientFeeVnd }),
            }
          : null,
      };
    });

    rider.post('/deliveries', { body: booking }, ({ account, body, request }) => {
      // The booking is passed as a function, so the keyed list decides whether it has to run. It
      // yields an id, and the answer is built from the order as it is now.
      const id = bookings.once(account, request, body, () => book(account, body));
      return creationAnswer(id);
    });

    rider.get('/deliveries/create-result', {}, ({ account, request }) => {
      // Lets an app whose booking answer got lost ask for the result. It looks the booking up and
      // does not create one.
      const id = bookings.find(account, request);
      return id ? creationAnswer(id) : refuse(404, 'Không tìm thấy đơn đã đặt.');
    });
  },
};

function creationAnswer(id: string) {
  const order = findOrder(id);
  return order && orderFor(order);
}

/**
 * Taking dimensions, cod and expectedFeeVnd out here keeps them from being spread into the order.
 * The amount to collect travels separately as codAmountVnd.
 */
function book(account: Account, { dimensions, cod, expectedFeeVnd, ...parcel }: z.infer<typeof booking>) {
  if (!account.phone) refuse(422, 'Vui lòng thêm số điện thoại trước khi đặt giao hàng.', 'RIDER_PHONE_REQUIRED');
  if (openOrdersOf(account.id).length > 0) refuse(422, 'Bạn đang có một đơn giao hàng chưa kết thúc.');
  const codAmountVnd = cod?.amountVnd ?? null;
  checkCanBeBooked(account, { ...parcel, codAmountVnd });
  const price = priceOf(parcel);
  // The fee is worked out anew and must equal the one the customer saw. If they agreed to 30,000
  // and it is now 32,000, the booking is refused before an order is added.
  if (price.feeVnd !== expectedFeeVnd) refuse(409, 'Cước giao hàng đã thay đổi. Vui lòng xem lại cước.');
  return bookParcel({ ...parcel, ...price, riderId: account.id }, codAmountVnd).id;
}

/**
 * Used for the estimate and the booking alike, so equal places and service level go through the
 * same calculation. Weight and dimensions play no part in the fee.
 */
export function priceOf({ serviceLevel, pickup, dropoff }: Pick<OrderBooking, 'serviceLevel' | 'pickup' | 'dropoff'>) {
  const trip = tripThrough([pickup, dropoff], 'BIKE');
  return { trip, feeVnd: deliveryFee(serviceLevel, trip) };
}

/**
 * Makes no checks of its own: the open order, the capabilities and the fee must have been checked
 * by the caller, as book does.
 */
export function bookParcel(parcel: OrderBooking, codAmountVnd: number | null) {
  const { serviceLevel } = parcel;
  // For FOUR_HOUR this is 60 × 60,000 ms, one hour from now on the service's clock. The order
  // keeps a due time for that level alone, and INSTANT gets null.
  const pickupDueAt = timeText(now() + PICKUP_WITHIN_MIN[serviceLevel] * 60_000);
  const order = addOrder(parcel, {
    cod: codAmountVnd === null ? null : newLedger(codAmountVnd),
    pickupDueAt: serviceLevel === 'FOUR_HOUR' ? pickupDueAt : null,
  });
  // Comes after addOrder, since it is the stored order that is told.
  tellOrder(order);
  return order;
}
