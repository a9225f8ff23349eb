import { beforeEach, expect, test } from '@jest/globals';
import type { AppliedVoucher } from '../record/bookingTypes';
import { aPlace, aPriceSummary } from '../record/testRides';
import { useBookingStore } from './bookingDraft';

const draft = () => useBookingStore.getState();
const aVoucher = (code: string, discountAmount: number): AppliedVoucher => ({
  code,
  discountType: 'FIXED',
  discountValue: discountAmount,
  discountAmount,
});

beforeEach(() => useBookingStore.setState(useBookingStore.getInitialState(), true));

test('a new booking starts empty, with the vehicle that was chosen last', () => {
  draft().setVehicleType('CAR_GAS_6');
  draft().setPickup(aPlace());
  draft().setScheduledAt(new Date());
  draft().setPassengers(3, [{ fullName: 'An', birthYear: 1990 }]);
  draft().setVouchers([aVoucher('TET', 10_000)]);
  draft().reset();
  expect(draft()).toEqual({ ...useBookingStore.getInitialState(), vehicleType: 'CAR_GAS_6' });
});

test('a vehicle that is no longer offered cannot be chosen', () => {
  for (const retired of ['CAR_PREMIUM', 'BIKE_PREMIUM', 'CAR_PET_4']) {
    draft().setVehicleType(retired);
    expect(draft().vehicleType).toBe('CAR_GAS_4');
  }
  draft().setPaymentMethod('REFERRAL_WALLET');
  expect(draft().paymentMethod).toBe('REFERRAL_WALLET');
  draft().setPaymentMethod('WALLET');
  expect(draft().paymentMethod).toBe('CASH');
});

test.each<[string, AppliedVoucher[], { discountAmount?: number } | undefined, number]>([
  ['one code', [aVoucher('A', 5_000)], undefined, 5_000],
  ['one code that the price check set to nothing', [aVoucher('A', 5_000)], { discountAmount: 0 }, 0],
  ['two codes without their common discount', [aVoucher('A', 5_000), aVoucher('B', 2_000)], undefined, 0],
  ['two codes', [aVoucher('A', 5_000), aVoucher('B', 2_000)], { discountAmount: 7_000 }, 7_000],
])('the discount of %s', (_name, vouchers, details, discount) => {
  draft().setVouchers(vouchers, details);
  expect(draft().voucherDiscount).toBe(discount);
});

test('codes that are no longer valid are tried again later, codes that the rider removed are not', () => {
  const summary = { discountAmount: 10_000, priceSummary: aPriceSummary() };
  const noCodes = { vouchers: [], voucherDiscount: 0, voucherPriceSummary: null };
  draft().setPendingVoucherCode('LINK');
  draft().setVouchers([aVoucher('TET', 10_000)], summary);
  expect(draft()).toMatchObject({
    pendingVoucherCode: null,
    voucherPriceSummary: aPriceSummary(),
  });

  draft().setPendingVoucherCode('LINK');
  draft().releaseVoucher();
  expect(draft()).toMatchObject({
    ...noCodes,
    preferredVoucherCodes: ['TET'],
    voucherOptOut: false,
    pendingVoucherCode: 'LINK',
  });

  draft().clearVoucher();
  expect(draft()).toMatchObject({
    ...noCodes,
    preferredVoucherCodes: [],
    voucherOptOut: true,
    pendingVoucherCode: 'LINK',
  });

  draft().setVouchers([]); // an empty list does not change the rider's choice
  expect(draft()).toMatchObject({ ...noCodes, voucherOptOut: true, pendingVoucherCode: null });
  draft().setVouchers([aVoucher('MOI', 1_000)]);
  expect(draft()).toMatchObject({ voucherOptOut: false, preferredVoucherCodes: ['MOI'] });
});
