import { expect, test } from '@jest/globals';
import { aPlace } from '@/rides/record/testRides';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { type BookedDraft, bookedDraft, buildRideCreateRequest } from './buildRideCreateRequest';

const voucher = { code: 'ZUVO10', discountType: 'FIXED', discountValue: 10_000, discountAmount: 10_000 } as const;
const companion = { fullName: 'Lan' };

test.each<[string, Partial<BookedDraft>, object]>([
  ['now, in cash', {}, {}],
  ['a note of blanks', { riderNote: '  ' }, {}],
  ['a note', { riderNote: ' Cổng sau ' }, { riderNote: 'Cổng sau' }],
  ['for later', { scheduledAt: new Date(0) }, { scheduledAt: '1970-01-01T00:00:00.000Z' }],
  ['by transfer', { paymentMethod: 'BANK_TRANSFER' }, { paymentMethod: 'BANK_TRANSFER', bankTransferFlowVersion: 1 }],
  ['with a code', { vouchers: [voucher] }, { voucherCodes: ['ZUVO10'] }],
  [
    'from the reward wallet, which takes no codes',
    { vouchers: [voucher], paymentMethod: 'REFERRAL_WALLET' },
    { paymentMethod: 'REFERRAL_WALLET' },
  ],
  ['alone on a motorbike, whoever is still in the draft', { passengerCount: 3, passengerList: [companion] }, {}],
  [
    'with a companion in a car, over a stop',
    { vehicleType: 'CAR_GAS_4', passengerCount: 2, passengerList: [companion], intermediateDestination: aPlace() },
    { vehicleType: 'CAR_GAS_4', passengerCount: 2, passengerList: [companion], intermediateDestination: aPlace() },
  ],
])('%s', (_name, chosen, sent) => {
  const places = { pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) };
  const draft = { ...bookedDraft(useBookingStore.getInitialState()), ...chosen, ...places };
  const isCar = draft.vehicleType.startsWith('CAR_');
  expect(buildRideCreateRequest({ draft, isCar, expectedTotalVnd: 52_000 })).toEqual({
    vehicleType: 'BIKE',
    ...places,
    paymentMethod: 'CASH',
    shareLiveLocation: true,
    expectedTotalVnd: 52_000,
    ...sent,
  });
});
