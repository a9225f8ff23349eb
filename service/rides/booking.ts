// Booking a ride. Each Idempotency-Key books one ride.
import { z } from 'zod';
import { blocksRiderNewBooking } from '../../src/rides/record/rideStatus.ts';
import { addDeletionCheck } from '../account.ts';
import type { Account } from '../base/accounts.ts';
import { keyedBookings } from '../base/bookingKeys.ts';
import { now } from '../base/clock.ts';
import { position, time, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { bookingPolicy, checkOffered, vehicleKey, vehicleOf } from '../vehicles.ts';
import { chooseVouchers, redeemVouchers } from '../vouchers.ts';
import { availableReward, holdReward } from '../wallets.ts';
import { startSearch } from './dispatch.ts';
import { fareFor, newCharges, totalOf } from './prices.ts';
import { addRide, findRide, openRidesOf, type Place, stopsOf } from './ride.ts';
import { rideFor } from './rideView.ts';
import { planReservation } from './schedule.ts';
import { type Trip, tripThrough } from './trips.ts';

/**
 * Half an hour. checkSchedule takes the epoch time modulo this: a pickup at 09:30 leaves 0 and
 * passes, one at 09:40 leaves 600,000 and is refused.
 */
const SLOT_MS = 30 * 60_000;

/** A place that is the device's position also has the heading, accuracy and time of the measurement. */
const place = z.strictObject({
  ...position,
  address: z.string().min(1),
  heading: z.number().nullish(),
  accuracy: z.number().nonnegative().optional(),
  sampledAt: z.number().optional(),
});
const companion = z.strictObject({
  fullName: z.string(),
  birthYear: z.number().int().min(1900).max(new Date().getFullYear()).optional(),
});
/**
 * The object is strict, so an unknown key is refused. Rules that link several fields are left to
 * faultOf, which runs after this schema has passed. Optional fields that may also be null mean the
 * same either way, since bookRide turns a missing value into null.
 */
const booking = z.strictObject({
  vehicleType: vehicleKey,
  pickup: place,
  dropoff: place,
  intermediateDestination: place.nullish(),
  paymentMethod: z.enum(['CASH', 'BANK_TRANSFER', 'REFERRAL_WALLET']),
  bankTransferFlowVersion: z.literal(1).optional(),
  scheduledAt: time.nullish(),
  riderNote: z
    .string()
    .refine((text) => text === text.trim(), 'The note is sent trimmed.')
    .nullish(),
  passengerCount: z.number().int().min(1).optional(),
  passengerList: z.array(companion).optional(),
  shareLiveLocation: z.literal(true),
  expectedTotalVnd: vnd,
  preferredFuelType: z.enum(['ELECTRIC', 'GASOLINE']).nullish(),
  voucherCodes: z.array(z.string().min(1)).optional(),
  voucherCode: z.string().min(1).optional(),
  serviceKey: z.literal('RIDE').optional(),
});
type Booking = z.infer<typeof booking>;

// Registered when this module loads. While the rider has an open ride the check gives back the
// text to show, otherwise null.
addDeletionCheck((account) => (openRidesOf(account.id).length > 0 ? 'Bạn còn chuyến chưa kết thúc.' : null));

const bookings = keyedBookings('bookings');

export const rideBooking: Resource = {
  routes({ rider }) {
    rider.post('/rides/', { body: booking }, ({ account, body, request }) => {
      // Both the cross-field check and the booking happen inside the callback, and it hands back
      // only the ride's id. The answer is then built from the ride as it stands now, so
      // create-result can give the same kind of answer later.
      const rideId = bookings.once(account, request, body, () => {
        const fault = faultOf(body);
        if (fault) refuseFaulty(request, fault);
        return bookRide(account, body).id;
      });
      return creationAnswer(account, rideId);
    });

    rider.get('/rides/create-result', {}, ({ account, request }) => {
      // Looks the ride up by request and account, and books nothing when there is none.
      const rideId = bookings.find(account, request);
      return rideId ? creationAnswer(account, rideId) : refuse(404, 'Không tìm thấy chuyến đã đặt.');
    });
  },
};

function creationAnswer(account: Account, rideId: string) {
  const ride = findRide(rideId);
  return { ride: ride && rideFor(account, ride), candidates: [] };
}

/** The rules that the schema cannot express. Returns the one that is broken, or null. */
function faultOf({ vehicleType, passengerCount, passengerList, ...body }: Booking): string | null {
  const isCar = vehicleOf(vehicleType).category === 'car';
  const namesPassengers = passengerCount !== undefined && passengerList !== undefined;
  // Refused unless the vehicle is a car and both fields are present. A bike with neither passes, a
  // car with a count but no list fails, and a bike with both fails. The count is not compared with
  // the length of the list: a count of 1 with an empty list is accepted.
  if ((passengerCount !== undefined || passengerList !== undefined) && !(isCar && namesPassengers)) {
    return 'passengerCount and passengerList come together, for cars only.';
  }
  if (body.bankTransferFlowVersion !== undefined && body.paymentMethod !== 'BANK_TRANSFER') {
    return 'bankTransferFlowVersion belongs to BANK_TRANSFER.';
  }
  // Counts codes from both voucher fields, so an empty voucherCodes list is still allowed here.
  if (body.paymentMethod === 'REFERRAL_WALLET' && codesOf(body).length > 0) {
    return 'A ride paid from the reward wallet takes no vouchers.';
  }
  return null;
}

/**
 * The order matters: the checks on phone, vehicle, open rides, schedule and price come before the
 * reward is held and the vouchers are redeemed. A booking refused by one of them therefore leaves
 * the wallet and vouchers as they were.
 */
function bookRide(account: Account, body: Booking) {
  if (!account.phone) refuse(409, 'Vui lòng thêm số điện thoại trước khi đặt xe.', 'RIDER_PHONE_REQUIRED');
  checkOffered([body.vehicleType]);
  // An open ride does not block by itself. Its status and scheduledPhase decide, so a rider may
  // hold one ride and still book another.
  if (openRidesOf(account.id).some((ride) => blocksRiderNewBooking(ride.status, ride.scheduledPhase))) {
    refuse(409, 'Bạn đang có một chuyến chưa kết thúc.');
  }
  const scheduledAt = body.scheduledAt ?? null;
  if (scheduledAt !== null) checkSchedule(scheduledAt);

  const stops = {
    pickup: placeOf(body.pickup),
    intermediateDestination: body.intermediateDestination ? placeOf(body.intermediateDestination) : null,
    dropoff: placeOf(body.dropoff),
  };
  // Priced over all stops in order, including the one in between if there is one.
  const price = agreedPrice(account, body, tripThrough(stopsOf(stops), body.vehicleType));
  holdReward(account.id, price.charges.walletVnd);
  redeemVouchers(price.vouchers);

  // The spread of price also stores the trip, the vouchers and the surge multiplier. A later
  // change of pickup or drop-off reads that multiplier from the ride. An empty note is stored as
  // null.
  const ride = addRide({
    ...stops,
    ...price,
    riderId: account.id,
    vehicleType: body.vehicleType,
    paymentMethod: body.paymentMethod,
    bankTransferFlowVersion: body.bankTransferFlowVersion ?? null,
    scheduledAt,
    riderNote: body.riderNote || null,
    preferredFuelType: body.preferredFuelType ?? null,
    passengerCount: body.passengerCount ?? null,
    passengerList: body.passengerList ?? [],
  });
  // A ride for now looks for a driver at once; a scheduled one goes to the reservation plan
  // instead.
  if (scheduledAt === null) startSearch(ride);
  else planReservation(ride);
  return ride;
}

/** Refuses a price that differs from the one the rider has seen, and one that they cannot pay. */
function agreedPrice(account: Account, body: Booking, trip: Trip) {
  // The steps depend on each other: the fare decides which vouchers apply, and the vouchers go
  // into the charges that are totalled.
  const { fareVnd, surgeMultiplier } = fareFor(body.vehicleType, trip);
  const vouchers = chooseVouchers(account, codesOf(body), body.paymentMethod, fareVnd);
  const charges = newCharges(fareVnd, body.paymentMethod, vouchers);
  const totalVnd = totalOf(charges);
  // The comparison is exact in both directions, so a price that has dropped is refused too. If the
  // rider saw 45,000 and the total is now 44,000, they must look again.
  if (body.expectedTotalVnd !== totalVnd) refuse(409, 'Giá chuyến đi đã thay đổi.', 'RIDE_FARE_CHANGED');
  if (body.paymentMethod === 'REFERRAL_WALLET') {
    // The wallet has to cover the whole total at booking: with 39,999 available, a ride of 40,000
    // is refused. The full total then becomes the wallet part, which bookRide holds.
    if (availableReward(account.id) < totalVnd) refuse(409, 'Ví thưởng không đủ để thanh toán chuyến này.');
    charges.walletVnd = totalVnd;
  }
  return { trip, surgeMultiplier, charges, vouchers };
}

function checkSchedule(scheduledAt: string) {
  // A time that cannot be parsed gives NaN, and NaN fails the slot check below, so it is refused
  // there.
  const at = Date.parse(scheduledAt);
  const { scheduleMinLeadMinutes, scheduleMaxLeadDays } = bookingPolicy;
  if (at % SLOT_MS !== 0) refuse(400, 'Giờ đón phải vào đầu giờ hoặc nửa giờ.');
  // Exactly the minimum lead is accepted. With a lead of 30 minutes at 10:05, a pickup at 10:30 is
  // too early and 11:00 passes.
  if (at < now() + scheduleMinLeadMinutes * 60_000) {
    refuse(400, `Vui lòng đặt trước ít nhất ${scheduleMinLeadMinutes} phút.`);
  }
  // Counted in spans of 24 hours from this moment, not in calendar days. With 7 days at 10:05,
  // 10:00 on the seventh day passes and 10:30 does not.
  if (at > now() + scheduleMaxLeadDays * 86_400_000) {
    refuse(400, `Chỉ đặt trước được trong vòng ${scheduleMaxLeadDays} ngày.`);
  }
}

/**
 * Accepts the list, the single code or both, with the single code last. Duplicates stay: a list of
 * A plus the single code A gives A twice.
 */
const codesOf = ({ voucherCodes = [], voucherCode }: Partial<Booking>) =>
  voucherCode === undefined ? voucherCodes : [...voucherCodes, voucherCode];

/**
 * Drops the heading, accuracy and sample time that a device position carries, so they are not
 * stored with the ride.
 */
const placeOf = ({ lat, lng, address }: Place): Place => ({ lat, lng, address });
