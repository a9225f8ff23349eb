/*
 * Pins which price summaries are accepted and which amount wins when a ride or an estimate offers
 * several. The cases override single fields of a valid summary or ride, then read it through the
 * price functions. An unusable amount must come out as NaN, or as null for the driver's net, so
 * that it is never mistaken for zero.
 */
import { expect, test } from '@jest/globals';
import type { RideEstimate } from '../store/rideEstimate';
import { isPriceSummary, readAmount } from './priceSummary';
import type { Ride } from './ride';
import {
  rideCustomerPaysTotal,
  rideDriverNet,
  rideEstimateFareVnd,
  rideEstimateTotalVnd,
  ridePassThroughFeeTotal,
  rideReferralWalletPaymentSplit,
} from './ridePrices';
import { aPriceSummary, aRide } from './testRides';

const aFee = { id: 'toll', label: 'Phí cầu đường', kind: 'TOLL', amountVnd: 0 };

// Each row is spread over a valid summary, so an explicit `undefined` removes the field's value.
// Unknown extra fields are tolerated, while a null net is accepted and a missing one is not.
test.each([
  ['as sent', {}, true],
  ['rounded down', { roundingAdjustmentVnd: -400 }, true],
  ['with a net that nobody knows yet', { driverNetVnd: null }, true],
  ['with a driver who owes', { driverNetVnd: -3_000, driverNetAfterAdjustmentsVnd: -3_000 }, true],
  ['with a fee of its own and a field of tomorrow', { displayFees: [aFee], newFieldVnd: 'x' }, true],
  ['of another version', { version: 2 }, false],
  ['with the version as text', { version: '1' }, false],
  ['with a total as text', { customerPaysTotalVnd: '52000' }, false],
  ['with a negative total', { customerPaysTotalVnd: -1 }, false],
  ['without a total', { customerPaysTotalVnd: undefined }, false],
  ['without the driver’s net', { driverNetVnd: undefined }, false],
  ['with negative deductions', { driverDeductionsTotalVnd: -1 }, false],
  ['that does not say whether cash is due', { requiresCashConfirmation: undefined }, false],
  ['with a fee that has no kind', { displayFees: [{ ...aFee, kind: undefined }] }, false],
  ['with a fee that is a list', { displayFees: [[]] }, false],
])('a price summary %s is usable: %s', (_name, fields, usable) => {
  expect(isPriceSummary({ ...aPriceSummary(), ...fields })).toBe(usable);
});

test('only numbers from 0 upwards are amounts', () => {
  expect([0, 52_000].map(readAmount)).toEqual([0, 52_000]);
  // `Number.isNaN` does not convert its argument, so a text or null passed through unchanged would
  // fail here.
  expect([null, undefined, '52000', -1, Infinity, Number.NaN].every((value) => Number.isNaN(readAmount(value)))).toBe(
    true,
  );
  expect([null, [aPriceSummary()], 'x'].some(isPriceSummary)).toBe(false);
});

// The flat amounts count only where the summary has null or nothing. A summary total of -1 is
// neither, so it is kept, fails as an amount and gives NaN instead of 48,000. The net may be
// negative, hence '-2000' is read as -2,000, while a total of -1 is refused.
test.each<[string, Partial<Ride>, { total: number; fees: number; net: number | null }]>([
  ['priced today', {}, { total: 52_000, fees: 0, net: 41_600 }],
  [
    'priced before there were summaries',
    { priceSummary: null, customerPaysTotal: 48_000, passThroughFeeTotal: 5_000, settlement: { driverNet: 30_000 } },
    { total: 48_000, fees: 5_000, net: 30_000 },
  ],
  [
    'whose old amounts are texts',
    { priceSummary: null, customerPaysTotal: '48000', passThroughFeeTotal: '', settlement: { driverNet: '-2000' } },
    { total: 48_000, fees: Number.NaN, net: -2_000 },
  ],
  ['without any amount', { priceSummary: null }, { total: Number.NaN, fees: Number.NaN, net: null }],
  [
    'whose summary holds nonsense, which an older amount does not replace',
    { priceSummary: aPriceSummary({ customerPaysTotalVnd: -1 }), customerPaysTotal: 48_000 },
    { total: Number.NaN, fees: 0, net: 41_600 },
  ],
  [
    'with a negative old total',
    { priceSummary: null, customerPaysTotal: -1 },
    { total: Number.NaN, fees: Number.NaN, net: null },
  ],
])('the amounts of a ride %s', (_name, fields, expected) => {
  const ride = aRide(fields);
  // `toEqual` treats NaN as equal to NaN, which lets the table list it as an expected amount.
  expect({
    total: rideCustomerPaysTotal(ride),
    fees: ridePassThroughFeeTotal(ride),
    net: rideDriverNet(ride),
  }).toEqual(expected);
});

test.each<[Ride['paymentMethod'], { walletPaid: number; cashDue: number }]>([
  ['REFERRAL_WALLET', { walletPaid: 30_000, cashDue: 22_000 }],
  ['CASH', { walletPaid: 0, cashDue: 0 }],
  ['BANK_TRANSFER', { walletPaid: 0, cashDue: 0 }],
  [null, { walletPaid: 0, cashDue: 0 }],
])('wallet and cash of a ride paid by %s', (paymentMethod, split) => {
  // Every row gets the same split, 30,000 and 22,000, so the zeros can only come from the check of
  // the payment method.
  const priceSummary = aPriceSummary({ walletPaidVnd: 30_000, cashDueVnd: 22_000 });
  expect(rideReferralWalletPaymentSplit(aRide({ paymentMethod, priceSummary }))).toEqual(split);
});

test('with vouchers, only the voucher check says what to pay', () => {
  const estimate = { vehicleType: 'BIKE', priceSummary: aPriceSummary() } as RideEstimate;
  const checked = aPriceSummary({ customerPaysTotalVnd: 42_000, fareAmountVnd: 42_000, discountVnd: 10_000 });
  // The first call has no discount and reads the estimate's own 52,000. The second has one above 0
  // and switches to the checked summary, 42,000.
  expect([rideEstimateTotalVnd(estimate), rideEstimateTotalVnd(estimate, 10_000, checked)]).toEqual([52_000, 42_000]);
  expect(rideEstimateTotalVnd(estimate, 10_000)).toBeNaN(); // without its summary, the total is not known
  // With a discount of 0 the checked summary is ignored even though it is passed, so the fare
  // stays 52,000.
  expect(rideEstimateFareVnd(estimate, 0, checked)).toBe(52_000);
});
