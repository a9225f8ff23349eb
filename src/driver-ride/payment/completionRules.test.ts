/*
 * Checks the rules of completion as plain functions, without a screen. One table covers the step
 * at which a ride opens; the other covers whether the driver may end the payment and what they are
 * told if not. Each row of the second table is also moved to the fee step, so that mayContinue and
 * mayComplete are compared on otherwise equal data.
 */
import { expect, test } from '@jest/globals';
import type { PriceSummary } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { aPriceSummary, aRide } from '@/rides/record/testRides';
import { type Completion, completionMessage, firstCompletionStep, mayComplete, mayContinue } from './completionRules';

const CAR = 'CAR_4';

test.each([
  // vehicle  payment           total final  editing again  step
  ['BIKE', 'CASH', false, false, 'review'],
  ['BIKE', 'CASH', true, false, 'payment'],
  ['BIKE', 'CASH', true, true, 'payment'], // a motorbike has no fees to correct
  [CAR, 'CASH', false, false, 'fees'],
  [CAR, 'CASH', true, false, 'payment'],
  [CAR, 'CASH', true, true, 'fees'],
  [CAR, 'BANK_TRANSFER', true, true, 'payment'], // the rider may have sent it
] as const)('%s, %s, final %s, editing %s: %s', (vehicleType, paymentMethod, isTotalFinal, isEditingAgain, step) => {
  expect(firstCompletionStep(aRide({ vehicleType, paymentMethod }), { isTotalFinal, isEditingAgain })).toBe(step);
});

/**
 * The last argument adjusts fields of a known summary. To have none at all, a row passes summary:
 * null in "more", which is spread last and so wins.
 */
const completion = (ride: Partial<Ride>, more: Partial<Completion>, summary?: Partial<PriceSummary>): Completion => ({
  ride: aRide({ vehicleType: CAR, ...ride }),
  step: 'payment',
  summary: aPriceSummary(summary),
  isBusy: false,
  failure: null,
  isReceived: false,
  ...more,
});
const transfer = { paymentMethod: 'BANK_TRANSFER' } as const;
/**
 * Without a message the driver is told nothing here, yet the failure still keeps them from going
 * on.
 */
const lost = { message: null, isUnconfirmed: false };

test.each([
  ['cash', completion({}, {}), true, null],
  ['a transfer that nobody has seen', completion(transfer, {}), false, null],
  ['a transfer that has come', completion(transfer, { isReceived: true }), true, null],
  ['a transfer of nothing', completion(transfer, {}, { customerPaysTotalVnd: 0 }), true, null],
  ['a total that is not known', completion({}, { summary: null }), false, 'Chưa tải được tổng thanh toán. Thử lại.'],
  ['a step that is on its way', completion({}, { isBusy: true }), false, null],
  ['a total that is on its way', completion({}, { summary: null, isBusy: true }), false, null],
  ['a failure that the network notice tells', completion({}, { failure: lost }), false, null],
  ['a refusal', completion({}, { failure: { message: 'Thử lại sau.' } }), false, 'Thử lại sau.'],
  [
    'the retired wallet',
    completion({ paymentMethod: 'WALLET' }, {}),
    false,
    'Chuyến MoMo chưa có xác nhận thanh toán. Vui lòng liên hệ hỗ trợ để xử lý.',
  ],
] as const)('whether the driver can complete a payment with %s', (_, payment, mayEnd, message) => {
  expect([mayComplete(payment), completionMessage(payment)]).toEqual([mayEnd, message]);
  const entering = { ...payment, step: 'fees' } as const;
  expect([mayComplete(entering), mayContinue(payment)]).toEqual([false, false]);
  // A transfer that is not confirmed blocks only the end of the payment. In the row that nobody
  // has seen, mayEnd is false, but the fee step may still be left.
  expect(mayContinue(entering)).toBe(mayEnd || payment.ride.paymentMethod === 'BANK_TRANSFER');
});
