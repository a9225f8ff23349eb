/*
 * Checks what rider and driver read when a newer record changes a ride, and how long such a notice
 * lasts. The transition functions compare two records and return a notice or null; the store then
 * shows it, replaces its text on a booking, or refuses a key it has already shown. Those keys
 * outlive the notice itself, so the store is reset before each test.
 */
import { beforeEach, expect, test } from '@jest/globals';
import type { Ride } from '../record/ride';
import { aRide } from '../record/testRides';
import { showRideNotice, useRideNoticeStore } from './rideNoticeStore';
import { driverRideTransitionNotice, riderRideTransitionNotice } from './rideTransitionNotices';

const shown = () => useRideNoticeStore.getState().notice?.message;

beforeEach(() => useRideNoticeStore.getState().reset());

const taken = aRide({ status: 'ACCEPTED', driverId: 'driver-1', acceptedAt: '2026-01-31T01:32:00.000Z' });
const OPERATOR = 'zuvo đã huỷ chuyến.';
const SOMEBODY = 'Chuyến đã bị huỷ.';

// An undefined text means that the function returned no notice. The side that cancelled reads
// nothing, since it knows already.
test.each<[string, Ride | null, Partial<Ride>, string | undefined, string | undefined]>([
  // what happened                  before       now                                               rider reads, driver reads
  ['the same status', taken, {}, undefined, undefined],
  ['a first record', null, { status: 'CANCELLED', cancelledByAdmin: true }, undefined, undefined],
  ['another ride', { ...taken, id: 'other' }, { status: 'CANCELLED', cancelledByAdmin: true }, undefined, undefined],
  ['the driver arrived', taken, { status: 'ARRIVED' }, undefined, undefined],
  ['the driver gave up', taken, { status: 'SEARCHING', driverId: null }, 'Đang tìm tài xế khác.', undefined],
  ['the rider cancelled', taken, { status: 'CANCELLED', cancelledBy: 'RIDER' }, undefined, 'Khách đã huỷ chuyến.'],
  [
    'the driver cancelled',
    taken,
    { status: 'CANCELLED', cancelledBy: 'DRIVER' },
    'Tài xế đã huỷ chuyến. Vui lòng đặt lại.',
    undefined,
  ],
  ['the operator cancelled', taken, { status: 'CANCELLED', cancelledByAdmin: true }, OPERATOR, OPERATOR],
  ['nobody says who cancelled', taken, { status: 'CANCELLED' }, SOMEBODY, SOMEBODY],
])('%s', (_name, before, change, forRider, forDriver) => {
  // The newer record has the id of `taken` in every row, so the row with another ride differs in
  // its earlier record.
  const now = { ...taken, ...change };
  expect(riderRideTransitionNotice(before, now)?.message).toBe(forRider);
  expect(driverRideTransitionNotice(before, now)?.message).toBe(forDriver);
});

// The search failure is recognised before the general cancellation, so the key ends in
// SEARCH_FAILED and not in CANCELLED.
test('a failed search has its own text', () => {
  const failed = aRide({ status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  expect(riderRideTransitionNotice(aRide(), failed)).toMatchObject({
    key: `${failed.id}:SEARCH_FAILED`,
    message: 'Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút',
  });
});

// A cancelled current ride gives a notice that a booking removes. A cancelled reservation sets
// `outlivesBooking`, so its notice stays, but with the `ofEarlierRide` text that cannot be taken
// for the new ride.
test.each([
  ['the current ride', taken, undefined],
  ['a reservation', aRide({ status: 'RESERVED' }), 'Một chuyến khác của bạn đã bị huỷ.'],
])('what a rider who books another ride still reads of a cancellation: %s', (_, ride, told) => {
  showRideNotice(riderRideTransitionNotice(ride, { ...ride, status: 'CANCELLED', cancelledByAdmin: true }));
  expect(shown()).toBe(OPERATOR);
  useRideNoticeStore.getState().onBooking();
  expect(shown()).toBe(told);
});

test('a change that comes in an event and in a read is shown once', () => {
  const cancelled = riderRideTransitionNotice(taken, { ...taken, status: 'CANCELLED' });
  showRideNotice(cancelled);
  // Hiding empties the display but keeps the key, which is why the second call below shows
  // nothing.
  useRideNoticeStore.getState().hide(); // the rider has read it
  showRideNotice(cancelled);
  expect(shown()).toBeUndefined();
  // Clears the remembered keys too, so the same notice can appear once more.
  useRideNoticeStore.getState().reset(); // another account
  showRideNotice(cancelled);
  expect(shown()).toBe(SOMEBODY);
});
