import { expect, test } from '@jest/globals';
import type { LatLng } from '@/core/geo/geoMath';
import { aPlace, aRide } from '@/rides/record/testRides';
import { bookingFraming, reasonToFrame } from './bookingFraming';

const pickup = aPlace({ lat: 10.77, lng: 106.7 });
const stop = aPlace({ lat: 10.78, lng: 106.69 });
const dropoff = aPlace({ lat: 10.81, lng: 106.66 });
const driver: LatLng = { lat: 10.76, lng: 106.71 };
const bend: LatLng = { lat: 10.8, lng: 106.72 };
const route = { coordinates: [pickup, bend, dropoff], distanceKm: 7, durationMin: 20, isFallback: false };

const draft = {
  ride: null,
  points: { pickup, intermediateDestination: null, dropoff },
  route: null,
  driver: null,
  rider: null,
};
const on = (status: 'ACCEPTED' | 'ON_RIDE' | 'ARRIVED_DROPOFF', arrivedAt?: string) => ({
  ...draft,
  ride: aRide({ status, intermediateDestinationArrivedAt: arrivedAt }),
});
const toPay = {
  ...draft,
  ride: aRide({ status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' }),
};
type Shown = Parameters<typeof bookingFraming>[0];

test.each<[string, Shown, object]>([
  ['a trip', draft, { points: [pickup, dropoff], focus: [pickup, dropoff] }],
  ['its route', { ...draft, route }, { points: [pickup, bend, dropoff, pickup, dropoff], focus: [pickup, dropoff] }],
  [
    'an estimated route: nothing is drawn of it',
    { ...draft, route: { ...route, isFallback: true } },
    { points: [pickup, dropoff] },
  ],
  ['a driver on the way', { ...on('ACCEPTED'), driver }, { points: [driver, pickup], focus: [driver, pickup] }],
  ['a driver who has not been seen yet', on('ACCEPTED'), { points: [pickup, pickup], maxZoomLevel: 16 }],
  ['the ride, wherever the vehicle is', { ...on('ON_RIDE'), driver }, { points: [pickup, dropoff] }],
  ['a pickup alone', { ...draft, points: { ...draft.points, dropoff: null } }, { around: pickup }],
  [
    'a pickup where the rider stands',
    { ...draft, points: { ...draft.points, dropoff: null }, rider: { lat: 10.770001, lng: 106.7 } },
    { around: pickup },
  ],
  [
    'a pickup and a rider elsewhere',
    { ...draft, points: { ...draft.points, dropoff: null }, rider: driver },
    { points: [pickup, driver] },
  ],
])('the map frames %s', (_, shown, view) => {
  expect(bookingFraming(shown)?.view).toMatchObject(view);
});

test.each<[string, Shown, Shown, ReturnType<typeof reasonToFrame>]>([
  ['the driver moves', { ...on('ACCEPTED'), driver }, { ...on('ACCEPTED'), driver: bend }, null],
  ['the driver is seen for the first time', on('ACCEPTED'), { ...on('ACCEPTED'), driver }, 'occasion'],
  ['the ride begins', { ...on('ACCEPTED'), driver }, { ...on('ON_RIDE'), driver }, 'occasion'],
  ['the stop is reached', on('ON_RIDE'), on('ON_RIDE', '2026-01-31T02:00:00.000Z'), 'occasion'],
  ['the total is known, and its sheet rises', on('ARRIVED_DROPOFF'), toPay, 'occasion'],
  ['a stop is added', draft, { ...draft, points: { ...draft.points, intermediateDestination: stop } }, 'occasion'],
  ['the route is found', draft, { ...draft, route }, 'detail'],
  ['the route of another vehicle is sought', { ...draft, route }, draft, null],
])('whether the trip is framed again when %s', (_, before, after, reason) => {
  const [framed, next] = [bookingFraming(before), bookingFraming(after)];
  expect(next && reasonToFrame(next, framed)).toBe(reason);
});

test('without any place, the map shows the rider', () => {
  const nothing = { ...draft, points: { pickup: null, intermediateDestination: null, dropoff: null } };
  expect(bookingFraming(nothing)).toBeNull();
  expect(bookingFraming({ ...nothing, rider: driver })?.view).toMatchObject({ around: driver });
});
