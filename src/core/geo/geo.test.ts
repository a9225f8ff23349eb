/*
 * Tests distances, route trimming, headings and the age limits of positions with points around one
 * fixed place. Most points lie due north of it, so the expected numbers can be worked out by hand
 * from degrees of latitude.
 */
import { expect, test } from '@jest/globals';
import {
  bearingDeg,
  distanceMeters,
  estimateDrivingMinutes,
  haversineKm,
  type LatLng,
  projectOntoSegment,
  trimRouteFromPosition,
} from './geoMath';
import { createNavHeadingState, isValidHeading, lerpHeading, resolveNavHeading } from './heading';
import { isRecentLocation, isUsableDriverLocation } from './locationFreshness';

const benThanh: LatLng = { lat: 10.7725, lng: 106.698 };
const north = (degrees: number): LatLng => ({ ...benThanh, lat: benThanh.lat + degrees });
/**
 * One degree of latitude is 111,319.49 m on the radius that `distanceMeters` uses, so the 4 m
 * limit can be tested in metres.
 */
const metresNorth = (metres: number) => north(metres / 111_319.49);

test('distances and driving times from the straight line', () => {
  // The same 0.01 degrees give 1,113.19 m here and 1,111.95 m below, as the two functions use
  // different earth radii.
  expect(distanceMeters(benThanh, north(0.01))).toBeCloseTo(1113.19, 1);
  expect(haversineKm(benThanh, north(0.01))).toBeCloseTo(1.11195, 4);
  // No distance still counts as one minute. A tenth of a degree is 11.12 km, which at 25 km/h
  // takes 26.7 minutes, rounded to 27.
  expect([estimateDrivingMinutes(benThanh, benThanh), estimateDrivingMinutes(benThanh, north(0.1))]).toEqual([1, 27]);
});

test('the rest of a route begins where the vehicle is', () => {
  const route = [0, 0.01, 0.02, 0.03].map(north);
  const beside = (degrees: number) => ({ ...north(degrees), lng: benThanh.lng + 0.001 });
  const left = (position: LatLng, preserveCurrentSegment: boolean) =>
    trimRouteFromPosition(route, position, { preserveCurrentSegment }).length;

  // The nearest vertex decides: 0.016 is closer to 0.02, which leaves two vertices, and 0.014 is
  // closer to 0.01, which leaves three.
  expect([beside(0.016), beside(0.014)].map((position) => left(position, false))).toEqual([2, 3]);
  // Both positions lie beside the segment from 0.01 to 0.02, so its start stays and three vertices
  // are left. Before the route all four stay; past its end only the last one does.
  expect([beside(0.016), beside(0.014), north(-1), north(1)].map((position) => left(position, true))).toEqual([
    3, 3, 4, 1,
  ]);
  expect(trimRouteFromPosition([benThanh], north(1))).toEqual([benThanh]);

  const projection = projectOntoSegment(beside(0.015), route[1], route[2]);
  expect(projection.fraction).toBeCloseTo(0.5);
  expect(projection.distanceM).toBeCloseTo(distanceMeters(north(0.015), beside(0.015)), 1);
  // A segment without length would divide zero by zero, so the fraction is set to 0 and the start
  // is the nearest point.
  expect(projectOntoSegment(north(0.01), benThanh, benThanh)).toMatchObject({ fraction: 0, coordinate: benThanh });
});

test('headings turn the short way and never read 360', () => {
  expect([bearingDeg(benThanh, north(1)), bearingDeg(north(1), benThanh)]).toEqual([0, 180]);
  expect(bearingDeg({ lat: 0, lng: 0 }, { lat: 0, lng: 1 })).toBeCloseTo(90);
  expect([0, 359.9, 360, -1, Number.NaN, Number.POSITIVE_INFINITY, null, '90'].map(isValidHeading)).toEqual([
    true,
    true,
    ...Array(6).fill(false),
  ]);
  // From 350 to 10 the turn is 20 degrees, and half of it ends at 360, which reads 0. A turn of
  // exactly 180 keeps its sign, so both such rows pass through 90. A fraction of 2 counts as 1.
  const turns = [
    [350, 10, 0.5],
    [10, 350, 0.5],
    [0, 180, 0.5],
    [180, 0, 0.5],
    [0, 90, 2],
    [-10, 370, 0.75],
  ];
  expect(turns.map(([from, to, fraction]) => lerpHeading(from, to, fraction))).toEqual([0, 0, 90, 90, 90, 5]);
});

test('a vehicle points along its movement; small steps add up, and a standing one keeps its heading', () => {
  const state = createNavHeadingState();
  // The first point only sets the anchor, and 370 is no valid heading, so nothing is known yet.
  expect(resolveNavHeading(state, benThanh, 370)).toBeNull();
  expect(resolveNavHeading(state, metresNorth(3))).toBeNull();
  // Measured from the first point, not from the one at 3 m: 5 m is enough, and the movement beats
  // the device's 90.
  expect(resolveNavHeading(state, metresNorth(5), 90)).toBe(0);
  expect(resolveNavHeading(state, metresNorth(6))).toBe(0);
  // Only 1 m from the new anchor, so the device's heading is taken; the call before had none and
  // kept 0.
  expect(resolveNavHeading(state, metresNorth(6), 90)).toBe(90);
});

// With the clock at 100,000 both limits are inclusive: 70,000 is exactly 30 s old, and 105,000
// exactly 5 s ahead.
test.each([
  ['30 s old', { ...benThanh, sampledAt: 70_000 }, true, true],
  ['older', { ...benThanh, sampledAt: 69_999 }, false, false],
  ['5 s ahead of the clock', { ...benThanh, sampledAt: 105_000 }, true, true],
  ['further ahead', { ...benThanh, sampledAt: 105_001 }, false, false],
  ['without a time', benThanh, false, true],
  ['off the map', { lat: 10, lng: 181 }, false, false],
  ['not a position', { lat: Number.NaN, lng: 106 }, false, false],
])('a driver position %s', (_, sample, usable, usableOnSimulator) => {
  expect(isUsableDriverLocation(sample, false, 100_000)).toBe(usable);
  // The simulator's allowance covers only a missing time; an old sample or a point off the map
  // still fails.
  expect(isUsableDriverLocation(sample, true, 100_000)).toBe(usableOnSimulator);
  expect(isRecentLocation(sample, 30_000, 100_000)).toBe(usable);
});
