/*
 * The tests follow a ride with and without a stop on the way through the helpers that depend on
 * it: current destination, movement plan, map route, numbered map stops, one-line address text and
 * proximity target. They share the fixtures below, and spreading `withStop` and `reached` over a
 * ride moves it from one leg to the next. The remaining tests cover the freshness of the driver's
 * position and the choice of the rider's screen.
 */
import { expect, test } from '@jest/globals';
import { nearbyRideProximityTarget, rideProximityTarget } from './proximityTarget';
import type { Ride } from './ride';
import { activeRideMovementPlan, rideMapRoutePlan } from './rideRoutePlans';
import { riderRideRoute } from './riderRoutes';
import {
  currentRideDestinationAddress,
  currentRideDestinationCoordinates,
  currentRideDestinationNumber,
  relayMapStops,
  rideRouteText,
} from './rideStops';
import { aRide } from './testRides';

const stop = { lat: 10.8, lng: 106.68 };
/**
 * The blanks around the address are deliberate: the expected texts have none, which proves that it
 * is trimmed.
 */
const withStop = {
  intermediateDestinationLat: stop.lat,
  intermediateDestinationLng: stop.lng,
  intermediateDestinationAddress: ' Chợ Tân Định, Quận 1 ',
};
const reached = { intermediateDestinationArrivedAt: '2026-01-31T02:00:00.000Z' };
const dropoff = { lat: 10.8188, lng: 106.6519 };
const airport = 'Sân bay Tân Sơn Nhất, Tân Bình';

// The stop has two separate marks: its coordinates and its address. The last row has only
// coordinates, so the point is the stop, while address, number and leg follow the blank address
// and describe a trip with one destination, including the planned 8.4 km. A change that derives
// one mark from the other shows up here.
test.each<[string, Partial<Ride>, object]>([
  [
    'without a stop on the way',
    {},
    { point: dropoff, address: airport, number: null, leg: `destination:${airport}`, km: 8.4, near: 'destination' },
  ],
  [
    'before its stop',
    withStop,
    {
      point: stop,
      address: 'Chợ Tân Định, Quận 1',
      number: 1,
      leg: 'destination-1:Chợ Tân Định, Quận 1',
      km: null,
      near: 'destination-1',
    },
  ],
  [
    'after its stop',
    { ...withStop, ...reached },
    { point: dropoff, address: airport, number: 2, leg: `destination-2:${airport}`, km: null, near: 'destination-2' },
  ],
  [
    'with a stop that has only a position',
    { ...withStop, intermediateDestinationAddress: '  ' },
    { point: stop, address: airport, number: null, leg: `destination:${airport}`, km: 8.4, near: 'destination' },
  ],
])('a running ride %s heads for', (_name, fields, expected) => {
  const ride = aRide({ status: 'ON_RIDE', ...fields });
  // The leg key must differ between the rows before and after the stop, because progress restarts
  // when it changes.
  const { phaseKeySuffix: leg, plannedDistanceKm: km } = activeRideMovementPlan(ride);
  expect({
    point: currentRideDestinationCoordinates(ride),
    address: currentRideDestinationAddress(ride),
    number: currentRideDestinationNumber(ride),
    leg,
    km,
    near: rideProximityTarget(ride)?.kind,
  }).toEqual(expected);
});

test('the planned distance is only used if it is a number above 0', () => {
  const plan = (distanceKm: Ride['distanceKm'], status: Ride['status'] = 'ON_RIDE') =>
    activeRideMovementPlan(aRide({ status, distanceKm })).plannedDistanceKm;
  // A numeric string counts as a distance, so '12.5' gives 12.5, while 0, text and null give null.
  // The last entry has a valid distance but is still ACCEPTED, and the leg to the pickup has no
  // planned distance.
  expect([plan('12.5'), plan(0), plan('xa'), plan(null), plan(12.5, 'ACCEPTED')]).toEqual([
    12.5,
    null,
    null,
    null,
    null,
  ]);
});

const pickup = { lat: 10.7769, lng: 106.7009 };

// A null status counts as before the trip, so the whole route is shown, with `via` only if there
// is a stop. During the trip the stop becomes an end of the route instead: first its destination,
// then its origin.
test.each<[Ride['status'] | null, boolean, boolean, object]>([
  // status, stop on the way, reached → the route on the rider's map
  [null, false, false, { origin: pickup, destination: dropoff }],
  ['ACCEPTED', true, false, { origin: pickup, destination: dropoff, via: stop }],
  ['ON_RIDE', true, false, { origin: pickup, destination: stop }],
  ['ON_RIDE', true, true, { origin: stop, destination: dropoff }],
  ['ARRIVED_DROPOFF', true, true, { origin: stop, destination: dropoff }],
  ['ON_RIDE', false, false, { origin: pickup, destination: dropoff }],
])('the route of a trip %s, with a stop: %s, reached: %s', (status, hasStop, isReached, plan) => {
  // Spreading false adds nothing, so a trip that has not reached its stop lacks the arrival field
  // altogether.
  const trip = { pickup, dropoff, status, intermediateDestination: hasStop ? stop : null, ...(isReached && reached) };
  expect(rideMapRoutePlan(trip)).toEqual(plan);
});

test('the stops of the current and the next ride are numbered in the driver’s order', () => {
  // Map stops are found by their coordinates, so the first ride keeps its stop despite the empty
  // address. `number` runs on from 1 to 5 across both rides, whereas `destinationNumber` belongs
  // to one ride and is null for the second, which has a single destination. The suffix '-A' keeps
  // the ids of the two rides distinct.
  const stops = relayMapStops(aRide({ ...withStop, intermediateDestinationAddress: '' }), aRide());
  expect(stops.map(({ number, id, title, destinationNumber }) => [number, id, title, destinationNumber])).toEqual([
    [1, 'pickup-A', 'Điểm đón', null],
    [2, 'intermediate-destination-A', 'Điểm trả 1', 1],
    [3, 'dropoff-A', 'Điểm trả 2', 2],
    [4, 'pickup', 'Điểm đón', null],
    [5, 'dropoff', 'Điểm trả', null],
  ]);
  // Without an address, the stop shows its title in that place.
  expect(stops[1].address).toBe('Điểm trả 1');
});

test('all addresses fit into one line', () => {
  const ride = aRide({ pickupAddress: 'A', dropoffAddress: 'C' });
  expect(rideRouteText({ ...ride, intermediateDestinationAddress: 'B' })).toBe('A → B → C');
  // Blank addresses are dropped before joining, so no arrow is left without a place beside it.
  expect(rideRouteText({ ...ride, pickupAddress: ' ', intermediateDestinationAddress: ' ' })).toBe('C');
});

test('a near point is only shown if the driver’s position is fresh', () => {
  const now = Date.UTC(2026, 0, 31);
  const ride = aRide({ status: 'ACCEPTED' });
  // Builds a position due north of the pickup by turning metres into degrees of latitude: 490 m is
  // about 0.0044 degrees. `ageMs` sets how long before `now` it was sampled.
  const from = (metresNorth: number, ageMs: number) =>
    nearbyRideProximityTarget(
      ride,
      { lat: pickup.lat + metresNorth / 111_195, lng: pickup.lng, sampledAt: now - ageMs },
      false,
      now,
    );
  expect(from(490, 0)?.title).toBe('Sắp đến 1 Lê Lợi');
  // Each null has its own cause: 510 m is too far, 31 seconds is too old, and the bare pickup
  // point has no sample time at all.
  expect([from(510, 0), from(10, 31_000), nearbyRideProximityTarget(ride, pickup, false, now)]).toEqual([
    null,
    null,
    null,
  ]);
  // Positions from a simulator have no time.
  expect(nearbyRideProximityTarget(ride, pickup, true, now)?.kind).toBe('pickup');
  // The address says that a stop is pending but its latitude is missing, so there is no target;
  // the drop-off must not take its place.
  expect(rideProximityTarget(aRide({ status: 'ON_RIDE', ...withStop, intermediateDestinationLat: null }))).toBeNull();
});

test('a rider’s own running ride opens the booking screen, any other its details', () => {
  const { id } = aRide();
  expect(riderRideRoute(id, aRide({ status: 'ON_RIDE' }))).toEqual(['RiderBooking']);
  expect(riderRideRoute(id, aRide({ status: 'COMPLETED' }))).toEqual(['RiderTripDetails', { rideId: id }]);
  // The ride in the store is open, but its id differs, and both must match to open the booking
  // screen.
  expect(riderRideRoute('another', aRide())).toEqual(['RiderTripDetails', { rideId: 'another' }]);
});
