/*
 * Tables of ride states check the status predicates, which decide what a rider or driver may still
 * do with a ride. The first table runs four rider and driver predicates on one state and compares
 * the flags together; the second runs driver cancellation by hand and with auto-accept. The last
 * test covers payment readiness and the null ride. Rides come from `aRide`, so a row names just
 * the fields that matter to it.
 */
import { expect, test } from '@jest/globals';
import type { Ride, RideStatus } from './ride';
import {
  blocksRiderNewBooking,
  canDriverCancelRide,
  canRiderCancelRide,
  isDriverActiveStatus,
  isOpenRideStatus,
  isRiderPaymentReady,
} from './rideStatus';
import { aRide } from './testRides';

/**
 * Short names for the booleans keep the table columns narrow enough to scan.
 */
const yes = true;
const no = false;

// The phase decides only for RESERVED, where OWNER_LOCKED is the one value that blocks another
// booking. The CANCELLED row carries OWNER_LOCKED on purpose: a leftover phase must not block a
// rider whose ride has ended.
test.each<[RideStatus, Ride['scheduledPhase'], Record<string, boolean>]>([
  // status            phase           open, run by a driver, blocks another booking, rider may cancel
  ['RESERVED', null, { open: yes, driven: no, blocks: no, cancellable: yes }],
  ['RESERVED', 'OWNER_HELD', { open: yes, driven: no, blocks: no, cancellable: yes }],
  ['RESERVED', 'OWNER_LOCKED', { open: yes, driven: no, blocks: yes, cancellable: yes }],
  ['SEARCHING', null, { open: yes, driven: no, blocks: yes, cancellable: yes }],
  ['ACCEPTED', null, { open: yes, driven: yes, blocks: yes, cancellable: yes }],
  ['ACCEPTED', 'OWNER_LOCKED', { open: yes, driven: yes, blocks: yes, cancellable: yes }],
  ['ARRIVED', null, { open: yes, driven: yes, blocks: yes, cancellable: yes }],
  ['ON_RIDE', null, { open: yes, driven: yes, blocks: yes, cancellable: no }],
  ['ARRIVED_DROPOFF', null, { open: yes, driven: yes, blocks: yes, cancellable: no }],
  ['COMPLETED', null, { open: no, driven: no, blocks: no, cancellable: no }],
  ['CANCELLED', 'OWNER_LOCKED', { open: no, driven: no, blocks: no, cancellable: no }],
])('a rider with a ride %s, phase %s', (status, scheduledPhase, expected) => {
  expect({
    open: isOpenRideStatus(status),
    driven: isDriverActiveStatus(status),
    blocks: blocksRiderNewBooking(status, scheduledPhase),
    cancellable: canRiderCancelRide(aRide({ status, scheduledPhase })),
  }).toEqual(expected);
});

// ACCEPTED is the status where auto-accept matters: with it on, only the phase OWNER_LOCKED still
// allows cancelling. For RESERVED the driver id decides, not the phase.
test.each<[RideStatus, string | null, Ride['scheduledPhase'], boolean, boolean]>([
  // status           driver  phase           offered by hand, with auto-accept
  ['RESERVED', null, null, no, no],
  ['RESERVED', 'd1', 'OWNER_HELD', yes, yes],
  ['SEARCHING', null, null, no, no],
  ['ACCEPTED', 'd1', null, yes, no],
  ['ACCEPTED', 'd1', 'OWNER_HELD', yes, no],
  ['ACCEPTED', 'd1', 'OWNER_LOCKED', yes, yes],
  ['ARRIVED', 'd1', null, yes, yes],
  ['ON_RIDE', 'd1', null, no, no],
  ['ARRIVED_DROPOFF', 'd1', null, no, no],
  ['COMPLETED', 'd1', null, no, no],
  ['CANCELLED', 'd1', null, no, no],
])('cancelling by the driver: %s, held by %s, phase %s', (status, driverId, scheduledPhase, byHand, automatic) => {
  const ride = aRide({ status, driverId, scheduledPhase });
  // The first call leaves out the second argument and so relies on its default of false.
  expect([canDriverCancelRide(ride), canDriverCancelRide(ride, true)]).toEqual([byHand, automatic]);
});

test('the rider can pay once the total is published, but not after the ride is completed', () => {
  const published = { paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' };
  expect(isRiderPaymentReady(aRide({ status: 'ARRIVED_DROPOFF' }))).toBe(false);
  expect(isRiderPaymentReady(aRide({ status: 'ARRIVED_DROPOFF', ...published }))).toBe(true);
  expect(isRiderPaymentReady(aRide({ status: 'COMPLETED', ...published }))).toBe(false);
  // A missing ride has no status, so each predicate must answer false instead of throwing.
  expect([isRiderPaymentReady(null), canDriverCancelRide(null), canRiderCancelRide(null)]).toEqual([no, no, no]);
});
