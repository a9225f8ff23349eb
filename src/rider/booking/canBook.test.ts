import { expect, test } from '@jest/globals';
import { aPlace, aPriceSummary } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { builtInActiveCatalog } from '@/rides/vehicles/builtInVehicles';
import { canBook } from './canBook';

type Facts = Parameters<typeof canBook>[0];

const draft = { ...useBookingStore.getInitialState(), pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) };
const vehicle = builtInActiveCatalog().find(({ key }) => key === 'CAR_GAS_4') ?? null;
const estimate = (fields: Partial<RideEstimate> = {}): RideEstimate => ({
  vehicleType: 'CAR_GAS_4',
  priceSummary: aPriceSummary(),
  distanceKm: 4,
  durationMin: 12,
  durationSource: 'ROUTE',
  surgeMultiplier: 1,
  ...fields,
});
const discounted = {
  ...draft,
  vouchers: [{ code: 'ZUVO10', discountType: 'FIXED', discountValue: 1, discountAmount: 1 } as const],
  voucherDiscount: 10_000,
};

test.each<[string, boolean, Partial<Facts>]>([
  ['everything is chosen and priced', true, {}],
  ['there is no pickup', false, { draft: { ...draft, pickup: null } }],
  ['the vehicle is not offered any more', false, { vehicle: null }],
  ['the price has run out', false, { isPriceCurrent: false }],
  ['the route is a guess', false, { estimate: estimate({ durationSource: 'ESTIMATED' }) }],
  [
    'the price names no total',
    false,
    { estimate: estimate({ priceSummary: aPriceSummary({ customerPaysTotalVnd: Number.NaN }) }) },
  ],
  ['the codes are being checked', false, { areVouchersSettled: false }],
  ['the price with the codes is not known', false, { draft: discounted }],
  ['the price with the codes is known', true, { draft: { ...discounted, voucherPriceSummary: aPriceSummary() } }],
  ['four ride in a car for four', true, { draft: { ...draft, vehicleType: 'CAR_GAS_4', passengerCount: 4 } }],
  ['seven ride in a car for four', false, { draft: { ...draft, vehicleType: 'CAR_GAS_4', passengerCount: 7 } }],
])('%s: %s', (_name, bookable, facts) => {
  const usual = { draft, vehicle, estimate: estimate(), isPriceCurrent: true, areVouchersSettled: true };
  expect(canBook({ ...usual, ...facts })).toBe(bookable);
});
