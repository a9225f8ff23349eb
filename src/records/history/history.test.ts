/*
 * Checks the pure functions behind the history: the range of a period, the grouping by month, and
 * the screen that a press on a driver's ride opens. The months follow the local calendar, so the
 * expected instants hold only if the tests run in Vietnam's time zone, UTC+7: there 17:00 UTC is
 * midnight of the next day.
 */
import { expect, test } from '@jest/globals';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { driverHistoryTarget } from './driverHistoryTarget';
import { monthSections } from './historyMonths';
import { periodRange, type RideHistoryPeriod } from './historyPeriods';

// The last two rows cross awkward borders: in January the month before is December of the previous
// year, and on 31 March the range must still begin on 1 February, though February has no 31st.
test.each<[RideHistoryPeriod, now: string, from: string | undefined, to: string | undefined]>([
  ['ALL', '2026-12-15T05:00:00.000Z', undefined, undefined],
  ['THIS_MONTH', '2026-12-15T05:00:00.000Z', '2026-11-30T17:00:00.000Z', '2026-12-31T17:00:00.000Z'],
  // New Year in Vietnam.
  ['THIS_MONTH', '2026-12-31T17:00:00.000Z', '2026-12-31T17:00:00.000Z', '2027-01-31T17:00:00.000Z'],
  ['LAST_MONTH', '2027-01-31T05:00:00.000Z', '2026-11-30T17:00:00.000Z', '2026-12-31T17:00:00.000Z'],
  ['LAST_MONTH', '2026-03-31T05:00:00.000Z', '2026-01-31T17:00:00.000Z', '2026-02-28T17:00:00.000Z'],
])('%s at %s', (period, now, from, to) => {
  expect(periodRange(period, new Date(now))).toEqual(from ? { from, to } : {});
});

test('a ride is listed under the month of its end; without one, of its planned start; without that, of its booking', () => {
  const rides = [
    aRide({ id: 'booked', createdAt: '2026-01-31T17:00:00.000Z' }), // 1 February in Vietnam
    aRide({ id: 'ended', createdAt: '2026-01-31T16:00:00.000Z', completedAt: '2026-01-31T16:59:59.000Z' }),
    aRide({ id: 'reserved', createdAt: '2026-01-01T00:00:00.000Z', scheduledAt: '2026-02-03T00:00:00.000Z' }),
    aRide({ id: 'undated', createdAt: null }),
  ];
  // Reduces each section to its title followed by the ids of its rides.
  const shown = (order: 'newest' | 'oldest') =>
    monthSections(rides, order).map(({ title, data }) => [title, ...data.map(({ id }) => id)]);
  expect(shown('newest')).toEqual([
    ['Tháng 2 / 2026', 'booked', 'reserved'],
    ['Tháng 1 / 2026', 'ended'],
    ['', 'undated'],
  ]);
  // The undated rides come first in this order, so January is at index 1.
  expect(shown('oldest')[1]).toEqual(['Tháng 1 / 2026', 'ended']);
});

const offer = { offerId: 'offer-1', offerExpiresAt: '2026-01-31T02:00:00.000Z' };

// An offer alone is not enough: a finished ride that still carries one opens its details, and so
// does a reserved one from NEARBY.
test.each<[Partial<Ride>, toRide: boolean]>([
  [{ status: 'SEARCHING', ...offer }, true],
  [{ status: 'SEARCHING' }, false],
  [{ status: 'RESERVED', source: 'OWNER', ...offer }, true],
  [{ status: 'RESERVED', source: 'NEARBY', ...offer }, false],
  [{ status: 'RESERVED', driverId: 'driver-1' }, true],
  [{ status: 'RESERVED' }, false],
  [{ status: 'ACCEPTED', driverId: 'driver-1' }, true],
  [{ status: 'ARRIVED_DROPOFF', driverId: 'driver-1' }, true],
  [{ status: 'COMPLETED', ...offer }, false],
  [{ status: 'CANCELLED', ...offer }, false],
])('a press on %j in the history of a driver opens the ride itself: %s', (fields, toRide) => {
  const ride = aRide(fields);
  const { name, params } = driverHistoryTarget(ride);
  expect(name).toBe(toRide ? 'DriverRideRequest' : 'DriverTripDetails');
  // The way through JSON drops keys that are undefined, such as the `offerId` of an accepted ride
  // without an offer.
  expect(JSON.parse(JSON.stringify(params))).toEqual({ rideId: ride.id, ...(toRide && fields.offerId ? offer : {}) });
});
