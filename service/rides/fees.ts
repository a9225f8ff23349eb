// Fees that the driver has paid on the way, and the final total that the driver publishes.
import { z } from 'zod';
import { timeText } from '../base/clock.ts';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { Resource } from '../base/routes.ts';
import { setting } from '../base/state.ts';
import { vehicleOf } from '../vehicles.ts';
import { charge, chargesWith } from './charges.ts';
import { type Charges, type FeeLine, totalOf } from './prices.ts';
import { type Ride, rideOf } from './ride.ts';
import { announce, rideFor, shownSummary } from './rideView.ts';

/**
 * An offered option's amount is not enforced. `chargesAfter` takes the amount that the driver
 * sends, so a toll sent as 35,000 is saved as 35,000, although the option says 0.
 */
const passThroughFees = setting(
  'passThroughFees',
  z.strictObject({
    options: z.array(
      z.strictObject({ id: z.string(), label: z.string(), amountVnd: vnd.nonnegative(), isOffered: z.boolean() }),
    ),
  }),
  {
    options: [
      { id: 'toll', label: 'Phí cầu đường', amountVnd: 0, isOffered: true },
      { id: 'parking', label: 'Phí gửi xe', amountVnd: 0, isOffered: true },
      { id: 'airport', label: 'Phí ra vào sân bay', amountVnd: 10_000, isOffered: true },
    ],
  },
);

/**
 * Zero is allowed and means no fee. Two lines with the same id pass this schema; `chargesAfter`
 * refuses them.
 */
const lines = z.array(z.strictObject({ id: z.string(), amountVnd: vnd.nonnegative() }));

export const rideFees: Resource = {
  routes({ driver }) {
    driver.get('/rides/:id/pass-through-fees/options', {}, ({ account, params }) =>
      optionsFor(rideOf(account, params.id)),
    );

    // Calculates with the same function as the saving route, so both refuse the same lines, but
    // calls neither `charge` nor `announce` and does not ask for a status.
    driver.post(
      '/rides/:id/pass-through-fees/preview',
      { body: z.strictObject({ lines }) },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        return { priceSummary: shownSummary(ride, chargesAfter(ride, body.lines)), lines: body.lines };
      },
    );

    driver.put(
      '/rides/:id/pass-through-fees',
      {
        body: z.strictObject({
          lines,
          publishBankTransferTotal: z.boolean(),
          publishPaymentSummary: z.boolean(),
          allowPublishedFeeEdit: z.boolean(),
        }),
      },
      ({ account, params, body }) => {
        const ride = rideOf(account, params.id);
        if (ride.status !== 'ARRIVED_DROPOFF') refuse(409, 'Chỉ nhập phụ phí khi đã tới điểm đến.');
        const charges = chargesAfter(ride, body.lines);
        // Must come before `charge`, because it compares the new total with the one that the ride
        // still holds.
        if (ride.paymentSummaryReadyAt) checkMayChangeTotal(ride, charges, body.allowPublishedFeeEdit);
        charge(ride, charges);
        // `??=` keeps the first time when the driver sends the fees again. Sending false for both
        // flags later does not take a published total back.
        if (body.publishBankTransferTotal || body.publishPaymentSummary) ride.paymentSummaryReadyAt ??= timeText();
        announce(ride);
        return rideFor(account, ride);
      },
    );
  },
};

/** Adds the fees and makes the total final. The rider may then pay. */
export function publishTotal(ride: Ride, fees: z.infer<typeof lines> = []) {
  // Without `fees` an empty list goes in, not the fees that the ride already has.
  charge(ride, chargesAfter(ride, fees));
  ride.paymentSummaryReadyAt = timeText();
  announce(ride);
}

/** The fees that the driver can choose. One that is no longer offered is shown, locked, if the ride has it. */
function optionsFor(ride: Ride) {
  // With no options for bikes, `chargesAfter` refuses each line sent for one and accepts only an
  // empty list.
  if (vehicleOf(ride.vehicleType).category === 'bike') return [];
  return passThroughFees.options.flatMap(({ id, label, amountVnd, isOffered }) => {
    // If parking was saved with 5,000 and is then no longer offered, it comes back as 5,000 and
    // locked. Without a saved fee it is left out.
    const saved = ride.charges.fees.find((fee) => fee.id === id);
    if (isOffered) return [{ id, label, amountVnd, locked: false }];
    return saved ? [{ id, label, amountVnd: saved.amountVnd, locked: true }] : [];
  });
}

/**
 * `sent` is the whole list of fees, not an addition to the saved ones. Labels come from the
 * options, so the driver cannot choose the text.
 */
function chargesAfter(ride: Ride, sent: z.infer<typeof lines>): Charges {
  const options = optionsFor(ride);
  const fees = sent.flatMap(({ id, amountVnd }): FeeLine[] => {
    const option = options.find((known) => known.id === id);
    if (!option) refuse(400, 'Loại phụ phí này không còn áp dụng.');
    if (option.locked && option.amountVnd !== amountVnd) refuse(400, `${option.label} không thể thay đổi.`);
    return amountVnd === 0 ? [] : [{ id, label: option.label, amountVnd }];
  });
  // Counts the sent lines, not `fees`, because lines with amount 0 are gone from there. Two toll
  // lines give one id for two lines and are refused, even if one is 0.
  if (new Set(sent.map((line) => line.id)).size < sent.length) refuse(400, 'Mỗi loại phụ phí chỉ nhập một lần.');
  return chargesWith(ride, { fees });
}

function checkMayChangeTotal(ride: Ride, charges: Charges, mayEdit: boolean) {
  // Only the sum counts. Moving 10,000 from toll to parking passes, even after a bank transfer
  // total is published.
  if (totalOf(charges) === totalOf(ride.charges)) return;
  // Comes before the look at `mayEdit`, so the permission to edit does not open a bank transfer
  // total.
  if (ride.paymentMethod === 'BANK_TRANSFER') {
    refuse(409, 'Tổng tiền chuyển khoản đã chốt nên không thể thay đổi.', 'BANK_TRANSFER_TOTAL_LOCKED');
  }
  if (!mayEdit) refuse(409, 'Tổng tiền đã chốt nên không thể thay đổi.');
}
