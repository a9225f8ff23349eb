import { expect, test } from '@jest/globals';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { effectOfRecord } from './takeRecord';

const ME = 'driver-1';
const searching = aRide();
const invitation = aRide({ status: 'RESERVED', source: 'OWNER', offerId: 'o1' });
const held = aRide({ status: 'RESERVED', driverId: ME });
const accepted = aRide({ status: 'ACCEPTED', driverId: ME });
const takenByOther = aRide({ status: 'ACCEPTED', driverId: 'driver-2' });
const over = (status: Ride['status']) => aRide({ status, driverId: ME });

test.each([
  // shown        newer record                                    effect
  [null, searching, 'show'],
  [searching, accepted, 'show'],
  [searching, takenByOther, 'lose'],
  [searching, aRide({ activityStatus: 'RELAY' }), 'show'],
  [searching, aRide({ activityStatus: 'EXPIRED' }), 'lapse'],
  [null, aRide({ activityStatus: 'TAKEN' }), 'lapse'],
  [null, takenByOther, 'show'], // the driver looks it up
  [invitation, held, 'show'],
  [invitation, aRide({ status: 'RESERVED' }), 'lose'], // withdrawn
  [held, aRide({ status: 'RESERVED' }), 'lose'],
  [held, over('CANCELLED'), 'cancel'],
  [accepted, aRide({ status: 'SEARCHING' }), 'lose'],
  [accepted, { ...accepted, dropoffChangeCount: 1 }, 'show'],
  [{ ...accepted, dropoffChangeCount: 1 }, accepted, 'none'],
  [accepted, over('COMPLETED'), 'finish'],
  [null, over('COMPLETED'), 'details'], // from a notification
  [null, over('CANCELLED'), 'details'],
  [null, aRide({ status: 'CANCELLED' }), 'cancel'], // an offer that nobody took
] as const)('what a newer record means for the page, row %#', (ride, record, effect) => {
  expect(effectOfRecord(record, { ride, work: null, payment: null }, ME)).toBe(effect);
});

test('while the driver is cancelling, the answer to that decides', () => {
  expect(effectOfRecord(aRide({ status: 'RESERVED' }), { ride: held, work: 'cancelling', payment: null }, ME)).toBe(
    'none',
  );
});

test('a completed ride stays until the driver has seen its earnings, even if the rider rates it', () => {
  const paying = aRide({ status: 'ARRIVED_DROPOFF', driverId: ME });
  const completed = over('COMPLETED');
  const rated = { ...completed, rating: { riderToDriverLiked: true } };
  expect(effectOfRecord(completed, { ride: paying, work: 'paying', payment: 'open' }, ME)).toBe('summarize');
  expect(effectOfRecord(rated, { ride: completed, work: null, payment: 'done' }, ME)).toBe('summarize');
});
