/*
 * Each row sets up to three points along one meridian and checks the two results of
 * validateRoutePointSpacing together: the returned boolean and the title of the alert. Because the
 * longitude is fixed, the distance between two points is the difference of their numbers, so 500
 * and 590 lie 90 m apart.
 */
import { expect, test } from '@jest/globals';
import { shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { validateRoutePointSpacing } from './routePointSpacing';

/** Metres north of the market. */
const at = (meters: number) => ({ lat: 10.7725 + meters / 111_195, lng: 106.698 });
const onRide = aRide({ status: 'ON_RIDE' });
const onRideAfterStop = aRide({ status: 'ON_RIDE', intermediateDestinationArrivedAt: '2026-01-31T01:40:00.000Z' });
const accepted = aRide({ status: 'ACCEPTED' });

// The rows at 101 and 99 enclose the 100 m limit. With a stop, pickup and drop-off are not
// compared, so 0, 500, 0 passes.
test.each([
  // pickup stop  drop-off  ride              refused because
  [0, null, 101, null, null],
  [0, null, 99, null, 'Điểm đón và điểm đến quá gần'],
  [0, 90, 500, null, 'Điểm đón và điểm đến quá gần'],
  [0, 500, 0, null, null], // there and back
  [0, 500, 590, null, 'Hai điểm trả bị trùng'],
  [null, null, 50, null, null],
  [0, 500, 590, accepted, 'Hai điểm trả bị trùng'],
  [0, 500, 580, onRide, 'Hai điểm trả quá gần'],
  [0, 500, 580, onRideAfterStop, null],
  [0, null, 20, onRide, null],
])('pickup %s, stop %s, drop-off %s', (pickup, stop, dropoff, ride, problem) => {
  testDevice.reset();
  const place = (meters: number | null) => (meters === null ? null : at(meters));
  const route = { pickup: place(pickup), intermediateDestination: place(stop), dropoff: place(dropoff) };
  expect(validateRoutePointSpacing(route, ride)).toBe(problem === null);
  expect(shownAlert()?.title ?? null).toBe(problem);
});
