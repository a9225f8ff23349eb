// After the trip: transfer to the driver, rating, company invoice.
import { z } from 'zod';
import { formatRideCode } from '../../src/rides/record/rideCode.ts';
import { accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { transferQr } from '../base/transferQr.ts';
import { sendPicture } from '../base/uploads.ts';
import { driverOf, type Rating } from '../drivers.ts';
import { totalOf } from './prices.ts';
import { type Ride, rideOf } from './ride.ts';
import { announce } from './rideView.ts';

/**
 * The rating schema takes tags only as these exact texts, so a changed wording makes a request
 * with the former one fail validation.
 */
const LIKES = [
  'Xe sạch sẽ',
  'Tài xế thân thiện',
  'Cảm thấy thoải mái khi kết chuyến',
  'Tài xế tuân thủ an toàn giao thông',
] as const;
const DISLIKES = [
  'Cảm thấy không khoẻ sau khi kết chuyến',
  'Tài xế vi phạm an toàn giao thông',
  'Tài xế ứng xử không chuẩn mực',
  'Xe không giữ vệ sinh',
] as const;

/**
 * The value of `liked` picks the branch, so the tags of one list cannot come with the other
 * verdict: `liked: true` with 'Xe không giữ vệ sinh' is refused. Both objects are strict, so an
 * unknown key is refused too.
 */
const rating = z.discriminatedUnion('liked', [
  z.strictObject({
    liked: z.literal(true),
    comment: z.literal('').optional(),
    tags: z.array(z.enum(LIKES)).optional(),
  }),
  z.strictObject({
    liked: z.literal(false),
    comment: z.string().max(500).optional(),
    tags: z.array(z.enum(DISLIKES)).optional(),
  }),
]);

/**
 * The tax code is 10 or 13 digits and nothing else: '0123456789' passes, while '0123456789-001'
 * fails because of the dash.
 */
const invoiceFields = z.strictObject({
  taxCode: z.string().regex(/^([0-9]{10}|[0-9]{13})$/),
  companyName: z.string().min(1).max(255),
  companyAddress: z.string().min(1).max(500),
  email: z.email().max(254),
});
type InvoiceRequest = z.infer<typeof invoiceFields> & { rideId: string; createdAt: string };

const state = keep('invoices', () => ({ invoices: new Map<string, InvoiceRequest>() })); // by ride

/**
 * Each handler first gets the ride through `rideOf` with the signed-in account; the checks of
 * status, bank or total come after that.
 */
export const rideSettling: Resource = {
  routes({ rider }) {
    // `bankOf` refuses before the answer is built, so `qrAvailable: true` is only sent when the
    // driver has a bank entry.
    rider.get('/rides/:id/bank-transfer-details', {}, ({ account, params }) => {
      const { bankName, bankAccount, bankAccountHolder } = bankOf(rideOf(account, params.id));
      return { qrAvailable: true, bankName, bankAccount, bankAccountHolder };
    });

    rider.get('/rides/:id/bank-transfer-qr', {}, ({ account, params, reply }) => {
      const ride = rideOf(account, params.id);
      const bank = bankOf(ride);
      const purpose = `Chuyen ${formatRideCode(ride.id).slice(1)}`;
      // The amount is worked out from the charges at each request. If no picture can be made for
      // this bank, the driver's own `bankQr` picture is sent instead.
      const picture = transferQr({ ...bank, amountVnd: totalOf(ride.charges), purpose });
      if (!picture) return sendPicture(reply, bank.bankQr);
      reply.type('image/png').header('Cache-Control', 'no-store'); // the total may change
      return picture;
    });

    // Changes nothing on the ride. The answer only confirms that the ride is at the dropoff with
    // its payment summary ready.
    rider.post('/rides/:id/bank-transfer-claim', {}, ({ account, params }) => {
      checkPaysNow(rideOf(account, params.id));
      return { ok: true };
    });

    rider.post(
      '/rides/:id/rider-payment',
      { body: z.strictObject({ expectedTotalVnd: vnd }) },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        checkPaysNow(ride);
        // The rider agrees to the amount on their screen. If that was 50,000 and the charges now
        // add up to 55,000, they get a 409 and have to look again.
        if (body.expectedTotalVnd !== totalOf(ride.charges)) refuse(409, 'Tổng tiền vừa thay đổi.');
        return { ok: true };
      },
    );

    rider.post('/rides/:id/rate', { body: rating }, ({ account, params, body }) => {
      const ride = rideOf(account, params.id);
      if (ride.status !== 'COMPLETED') refuse(409, 'Chỉ đánh giá được chuyến đã hoàn tất.');
      // Missing tags become an empty list and a missing or empty comment becomes null. `announce`
      // follows, when the ride already carries the new rating.
      rateDriver(ride, { liked: body.liked, tags: body.tags ?? [], comment: body.comment || null });
      announce(ride);
      return { ok: true };
    });

    rider.get('/rides/:id/invoice-request', {}, ({ account, params }) => ({
      request: state.invoices.get(rideOf(account, params.id).id) ?? null,
    }));

    rider.post('/rides/:id/invoice-request', { body: invoiceFields }, ({ account, params, body }) => {
      const ride = rideOf(account, params.id);
      if (ride.status !== 'COMPLETED') refuse(409, 'Chỉ yêu cầu được hoá đơn cho chuyến đã hoàn tất.');
      // The first request stays as it is. A second one gets its own code, by which a client can
      // tell it from the refusal for an unfinished ride.
      if (state.invoices.has(ride.id)) {
        refuse(409, 'Chuyến đi này đã có yêu cầu xuất hoá đơn.', 'INVOICE_ALREADY_REQUESTED');
      }
      // `body` is spread last, but it cannot overwrite `rideId` or `createdAt`, because the strict
      // schema refuses those keys.
      const request = { rideId: ride.id, createdAt: timeText(), ...body };
      state.invoices.set(ride.id, request);
      return { request };
    });
  },
};

/**
 * Ends in the same 404 whether the ride has no driver, the account is not found or the driver has
 * no bank entry.
 */
function bankOf({ driverId }: Ride) {
  const driver = driverId === null ? null : accountById(driverId);
  return (driver && driverOf(driver).bank) ?? refuse(404, 'Tài xế chưa có tài khoản nhận tiền.');
}

/**
 * Both are needed: the ride is at the dropoff, and the time at which its payment summary was ready
 * is set.
 */
function checkPaysNow(ride: Ride) {
  if (ride.status !== 'ARRIVED_DROPOFF' || !ride.paymentSummaryReadyAt) refuse(409, 'Tài xế chưa chốt tổng tiền.');
}

/** Stores the rating. It replaces an earlier one of the same ride. */
export function rateDriver(ride: Ride, rating: Rating) {
  // Has to be read before the next line overwrites it; the list and the like count below are both
  // corrected by it.
  const earlier = ride.rating;
  ride.rating = rating;
  const account = ride.driverId === null ? null : accountById(ride.driverId);
  if (!account) return;
  const driver = driverOf(account);
  // The earlier rating is found by object identity, not by content, so an equal rating from
  // another ride stays in the list.
  driver.ratings = [...driver.ratings.filter((known) => known !== earlier), rating];
  // Adds only the difference: a first like gives +1, a like changed to a dislike 0 - 1 = -1, and a
  // repeated like 0.
  driver.likeCount += Number(rating.liked) - Number(earlier?.liked ?? false);
}
