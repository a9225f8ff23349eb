/*
 * Checks how data of unknown shape becomes a ride or a position. Reading keeps what is valid,
 * converts or empties single fields of a wrong type, and gives null for the whole record when it
 * cannot serve as a ride. How much a ride must contain depends on its status, so the same gap can
 * be fatal in one case and harmless in another.
 */
import { expect, test } from '@jest/globals';
import { readPosition, readRide } from './readRide';
import { aRide } from './testRides';

test('a valid ride stays as it is, including unknown fields from a newer server', () => {
  const ride = {
    ...aRide({
      status: 'ACCEPTED',
      driver: { id: 'driver-1', name: 'Bình', currentLocation: { lat: 10.7, lng: 106.7 } },
    }),
    dropoffChangeHistory: [{ changeNumber: 1, next: { lat: 10.8, lng: 106.7, address: 'Chợ' } }],
    newerField: { a: 1 },
  };
  // Comparing the JSON texts also catches a changed key order or an added null field, which a
  // looser comparison could let through.
  expect(JSON.stringify(readRide(ride))).toBe(JSON.stringify(ride));
});

test('fields of a wrong type are converted, or are missing', () => {
  // Single bad values must not cost the whole ride. The pickup latitude arrives as a text but
  // converts to a number, so this accepted ride stays usable.
  const odd = {
    pickupLat: '10.7769',
    pickupAddress: 12,
    intermediateDestinationAddress: {},
    intermediateDestinationLng: 1_066,
    vehicleType: null,
    pricingSnapshot: 'BIKE',
    scheduledAt: 'mai',
    driver: { name: 7, licensePlate: 5912345, phone: ['09'], likeCount: '12', currentLocation: { lat: 10.7 } },
    rider: 'An',
    statusHistory: 'ACCEPTED',
    rating: { riderToDriverTags: [null, 'Xe sạch sẽ'] },
    priceSummary: { customerPaysTotalVnd: -1, displayFees: [null, { label: 5, amountVnd: 1 }] },
    dropoffChangeHistory: [{ changeNumber: 1 }, null],
  };
  // Wrong types are repaired, but amounts are not judged: the total of -1 stays, and
  // `isPriceSummary` would refuse it. List entries that cannot be read are dropped, here both
  // drop-off changes, since the first lacks its `next` place.
  expect(readRide({ ...aRide({ status: 'ACCEPTED' }), ...odd })).toMatchObject({
    pickupLat: 10.7769,
    pickupAddress: '12',
    intermediateDestinationAddress: null,
    intermediateDestinationLng: null,
    vehicleType: '',
    pricingSnapshot: null,
    scheduledAt: null,
    driver: { id: '', name: '7', licensePlate: '5912345', phone: null, likeCount: null, currentLocation: null },
    rider: null,
    statusHistory: null,
    rating: { riderToDriverTags: ['Xe sạch sẽ'] },
    priceSummary: { customerPaysTotalVnd: -1, displayFees: [{ label: '5', amountVnd: 1 }] },
    dropoffChangeHistory: [],
  });
});

// A missing pickup latitude rules out a ride that is searched for, but not a completed one or one
// marked `historyDetailsUnavailable`. A longitude of 1,066 is beyond 180 and counts as missing.
test.each<[string, boolean, unknown]>([
  ['nothing', false, undefined],
  ['an empty text', false, ''],
  ['an empty record', false, {}],
  ['a list', false, [aRide()]],
  ['a ride without a status', false, aRide({ status: undefined })],
  ['a ride that is searched for, without its pickup', false, aRide({ pickupLat: undefined })],
  ['a ride under way to an impossible longitude', false, aRide({ status: 'ON_RIDE', dropoffLng: 1_066 })],
  ['an old ride that lacks its route', true, aRide({ status: 'COMPLETED', pickupLat: undefined })],
  ['a ride that another driver took', true, aRide({ pickupLat: undefined, historyDetailsUnavailable: true })],
])('%s can be used as a ride: %s', (_name, isRide, value) => {
  expect(readRide(value) !== null).toBe(isRide);
});

// Latitude 91 is just past the limit of 90, and a latitude without a longitude is no position
// either.
test('only valid coordinates are read as a position', () => {
  const values = [{ lat: 10.7, lng: 106.7 }, { lat: 91, lng: 106.7 }, { lat: 10.7 }, null, undefined, 'here'];
  expect(values.map((value) => readPosition(value) !== null)).toEqual([true, false, false, false, false, false]);
});
