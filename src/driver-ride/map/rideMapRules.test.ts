/*
 * Checks the rules behind the driver's map without drawing one: where the route leads, when its
 * key changes, which routes can guide, what the map frames and how the camera follows. The tests
 * hand small ride changes to `aRide` and compare the plain values that come back. The tables
 * mostly match with `toMatchObject`, so a row names just the properties it is about.
 */
import { expect, test } from '@jest/globals';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { ridePhase } from '../screen/ridePhase';
import { type FollowPose, nextFollowStep } from './followStep';
import { guidingRoute, routeTarget } from './rideRoutes';
import { tripFraming } from './tripFraming';

/**
 * The pickup and drop-off must equal the ones `aRide` fills in, because most rides below set
 * neither and are still compared with these.
 */
const PICKUP = { lat: 10.7769, lng: 106.7009 };
const DROPOFF = { lat: 10.8188, lng: 106.6519 };
const STOP = { lat: 10.79, lng: 106.69 };
const withStop = {
  intermediateDestinationLat: STOP.lat,
  intermediateDestinationLng: STOP.lng,
  intermediateDestinationAddress: 'Bảo tàng',
};
const running = aRide({ id: 'running', status: 'ON_RIDE', dropoffLat: 10.75, dropoffLng: 106.66 });
const RUNNING_END = { lat: 10.75, lng: 106.66 };

// The columns are the changes to the ride, the running ride, whether the driver is guided, and the
// expected part of the target. A running ride gives the start only while it is 'ON_RIDE'; once it
// has arrived, `start` is null again. Guidance changes the mode to 'vehicle' only for a bike under
// way.
test.each<[string, Partial<Ride>, Ride | null, boolean, object]>([
  ['an offer', {}, null, false, { start: null, destination: PICKUP, mode: 'pickup' }],
  ['an offer after another ride', {}, running, false, { start: RUNNING_END, destination: PICKUP }],
  ['an offer after a ride that has arrived', {}, { ...running, status: 'ARRIVED_DROPOFF' }, false, { start: null }],
  ['the way to the rider', { status: 'ACCEPTED' }, null, true, { destination: PICKUP, mode: 'pickup' }],
  ['the way to the stop', { status: 'ON_RIDE', ...withStop }, null, false, { destination: STOP, mode: 'trip' }],
  [
    'the rest of the way',
    { status: 'ON_RIDE', ...withStop, intermediateDestinationArrivedAt: '2026-01-31T02:00:00.000Z' },
    null,
    false,
    { destination: DROPOFF },
  ],
  ['a motorbike that is guided', { status: 'ON_RIDE' }, null, true, { mode: 'vehicle' }],
  ['a car that is guided', { status: 'ON_RIDE', vehicleType: 'CAR_GAS_4' }, null, true, { mode: 'trip' }],
])('the route on the map: %s', (_, ride, runningRide, isNavigating, target) => {
  expect(routeTarget(aRide(ride), runningRide, isNavigating)).toMatchObject(target);
});

test.each(['RESERVED', 'ARRIVED_DROPOFF', 'COMPLETED', 'CANCELLED'] as const)('%s: no route to show', (status) => {
  expect(routeTarget(aRide({ status }), null, false)).toBeNull();
});

test('the route starts again if the next point changes, and for no other reason', () => {
  const keyOf = (ride: Partial<Ride>, runningRide: Ride | null = null) =>
    routeTarget(aRide(ride), runningRide, false)?.targetKey;
  const approach = keyOf({ status: 'ACCEPTED' });
  // Up to the trip the key is built from the pickup, so a new status, driver or drop-off count
  // leaves it alone.
  expect(keyOf({ status: 'ARRIVED', driverId: 'd', dropoffChangeCount: 1 })).toBe(approach);
  expect(keyOf({ status: 'ACCEPTED', pickupChangedAt: '2026-01-31T02:00:00.000Z' })).not.toBe(approach);
  expect(keyOf({}, running)).not.toBe(approach);
  // Of the running ride only the end point enters the key, as ':10.75:106.66', so its distance
  // makes no difference.
  expect(keyOf({}, { ...running, distanceKm: 3 })).toBe(keyOf({}, running));

  const trip = keyOf({ status: 'ON_RIDE' });
  expect(keyOf({ status: 'ON_RIDE', dropoffChangeCount: 1 })).not.toBe(trip);
  const toStop = keyOf({ status: 'ON_RIDE', ...withStop });
  expect(toStop).not.toBe(trip);
  expect(keyOf({ status: 'ON_RIDE', ...withStop, dropoffChangeCount: 1 })).toBe(toStop); // the stop has not moved
});

/**
 * Ends at the stop and not at the drop-off, so its points can be told from the ride's own stops in
 * the framing tests.
 */
const route: RoutePreview = { coordinates: [PICKUP, STOP], distanceKm: 2, durationMin: 6, isFallback: false };

test.each([
  ['BIKE', { vehicleMode: 'motorcycle' }, true],
  ['BIKE', { vehicleMode: 'car' }, false],
  ['CAR_GAS_4', { vehicleMode: 'car' }, true],
  ['BIKE', { isFallback: true }, false],
] as const)('a %s is guided along %j: %s', (vehicleType, more, isLed) => {
  expect(guidingRoute(aRide({ vehicleType }), { ...route, ...more }) !== null).toBe(isLed);
});

const driver = { lat: 10.78, lng: 106.7 };
const framing = (ride: Partial<Ride>, more: Partial<Parameters<typeof tripFraming>[0]> = {}) =>
  tripFraming({
    ride: aRide(ride),
    phase: ridePhase(aRide(ride), undefined),
    isRelay: false,
    runningRide: null,
    driver,
    isDriverFresh: true,
    route: null,
    ...more,
  });

test('an offer shows its trip, a relay offer both trips, a ride under way the streets around its driver', () => {
  expect(framing({})).toMatchObject({ points: [PICKUP, DROPOFF], focus: [PICKUP, DROPOFF] });
  // The points of the line come first, then the ride's stops, which is why the pickup appears
  // twice.
  expect(framing({}, { route })?.points).toEqual([PICKUP, STOP, PICKUP, DROPOFF]);
  // The driver leads, followed by both stops of the running ride and both of the offer. The two
  // rides share the same default pickup.
  expect(framing({}, { isRelay: true, runningRide: running })?.focus).toEqual([
    driver,
    PICKUP,
    RUNNING_END,
    PICKUP,
    DROPOFF,
  ]);
  expect(framing({ status: 'ACCEPTED' })).toMatchObject({ points: [driver], zoomLevel: 16 });
  expect(framing({ status: 'ACCEPTED' }, { isDriverFresh: false })).toBeNull(); // the driver may be somewhere else by now
});

// The boolean says whether the key must differ. The driver's position is not part of it, so a move
// alone keeps the framing, while the status, the coordinates of the stops and whether a line
// exists are.
test.each<[string, boolean, Partial<Ride>, Partial<Ride>, object]>([
  ['the driver moves', false, { status: 'ON_RIDE' }, {}, { driver: STOP }],
  ['the driver moves before they decide', false, {}, {}, { driver: STOP }],
  ['the next step', true, { status: 'ACCEPTED' }, { status: 'ARRIVED' }, {}],
  ['a moved drop-off', true, { status: 'ON_RIDE' }, { dropoffLat: 10.8 }, {}],
  ['the way of an offer becomes known', true, {}, {}, { route }],
])('%s: framed again: %s', (_, isNew, ride, change, more) => {
  expect(framing({ ...ride, ...change }, more)?.key !== framing(ride)?.key).toBe(isNew);
});

const north = (metres: number) => ({ lat: driver.lat + metres / 111_320, lng: driver.lng });
/**
 * A step is due 350 ms after `at`, so from 10,350 on. At 20,000 there is nothing left to wait for,
 * at 10,100 there are 250 ms.
 */
const last: FollowPose = { ...driver, phaseKey: 'way', heading: 0, at: 10_000 };

// A turn of 3 degrees or more is taken by 0.68 of its size: 90 gives 61.2, and from 350 to 10 the
// 20 degrees across north give 13.6, which ends at 3.6. A smaller one is taken whole, as with 2. A
// first direction counts as a change even if the driver stands still, and another phase starts
// afresh without a wait.
test.each([
  ['hardly moved', last, north(1), 2, 20_000, null],
  ['moved', last, north(3), 2, 20_000, { heading: 2, waitMs: 0, durationMs: 300 }],
  ['a quarter turn', last, north(0), 90, 20_000, { heading: 61.2 }],
  ['a turn across north', { ...last, heading: 350 }, north(0), 10, 20_000, { heading: 3.6 }],
  ['too soon', last, north(3), 0, 10_100, { waitMs: 250 }],
  ['without a direction', last, north(3), null, 20_000, { heading: 0 }],
  ['the first direction', { ...last, heading: null }, north(0), 45, 20_000, { heading: 45 }],
  ['another way', { ...last, phaseKey: 'earlier' }, north(0), 90, 10_100, { heading: 90, waitMs: 0, durationMs: 380 }],
  ['the first step', null, north(0), null, 0, { heading: null, waitMs: 0, durationMs: 380 }],
])('the camera behind a driver: %s', (_, before, position, heading, now, step) => {
  const next = nextFollowStep(before, { phaseKey: 'way', position, heading }, now);
  // If either side is null the two are compared directly, so a missing step and an unexpected one
  // both fail.
  if (!step || !next) return expect(next).toEqual(step);
  // Rounding to one decimal hides floating-point remainders, and the `&&` lets a null heading
  // through as null.
  expect({ ...next, heading: next.heading && Math.round(next.heading * 10) / 10 }).toMatchObject(step);
});
