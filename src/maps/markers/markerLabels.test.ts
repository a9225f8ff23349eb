/*
 * Checks the arithmetic behind labels and vehicle pictures with fixed numbers: the frame around a
 * pin, the estimated width of a text, the level and side of a label, and the size of a vehicle.
 * The points lie on one latitude, apart from one test, so that distances on the screen follow from
 * degrees of longitude.
 */
import { expect, test } from '@jest/globals';
import {
  driverMarkerSizeForZoom,
  interactiveMapLabelFrame,
  labelLevelOnTrip,
  labelSideTowardTripCenter,
  labelVerticalPositionForPair,
  mapLabelWidth,
} from './markerLabels';

const pickup = { lat: 10.7769, lng: 106.7009 };
/**
 * At zoom 16 a step of 0.001 is about 93 px, at zoom 14 a step of 0.005 is about 117 px.
 */
const east = (degrees: number) => ({ ...pickup, lng: pickup.lng + degrees });

test('the frame around pin and label is anchored at the tip of the pin', () => {
  expect(interactiveMapLabelFrame(100, 38, { across: 1, level: 'center' })).toEqual({
    width: 134,
    height: 41,
    pinLeft: 0,
    pinTop: 0,
    labelLeft: 34,
    labelTop: 3,
    anchor: { x: 18 / 134, y: 24 / 41 },
  });
  // The label starts 98 px left of the pin's box and 38 + 4 = 42 px above it, so the pin moves by
  // as much inside the frame.
  expect(interactiveMapLabelFrame(100, 38, { across: -1, level: 'above' })).toEqual({
    width: 134,
    height: 66,
    pinLeft: 98,
    pinTop: 42,
    labelLeft: 0,
    labelTop: 0,
    anchor: { x: 116 / 134, y: 1 },
  });
  // 3 letters would give 30.6 px and are raised to 64, 10 give 10 * 6.2 + 12 = 74, and 40 would
  // give 260 and are cut to 150.
  expect(['Nhà', 'Chợ Bến Th', 'x'.repeat(40)].map(mapLabelWidth)).toEqual([64, 74, 150]);
});

// Pins are close up to 332 px across and 40 px up or down. A quarter turn of the map makes 117 px
// across into 117 px up or down, which is too far.
test.each([
  // what, peer, camera, levels of pickup and drop-off
  ['close together', east(0.001), { zoomLevel: 16, heading: 0, pitch: 0 }, ['below', 'above']],
  ['one above the other on a turned map', east(0.005), { zoomLevel: 14, heading: 90, pitch: 0 }, ['center', 'center']],
  ['beside each other with north up', east(0.005), { zoomLevel: 14, heading: 0, pitch: 0 }, ['below', 'above']],
  ['far apart', east(0.1), { zoomLevel: 14, heading: 0, pitch: 0 }, ['center', 'center']],
  ['without a peer', null, { zoomLevel: 16, heading: 0, pitch: 0 }, ['center', 'center']],
  ['on an unknown camera', east(0.001), { zoomLevel: Number.NaN, heading: 0, pitch: 0 }, ['center', 'center']],
])('labels of pins %s', (_, peer, camera, levels) => {
  const level = (kind: string) => labelVerticalPositionForPair(pickup, peer, kind, camera);
  expect([level('pickup'), level('dropoff')]).toEqual(levels);
});

test.each([
  ['beside the pickup', [0, 0.001, 0.1], ['below', 'above', 'center']],
  ['beside the destination', [0, 0.1, 0.101], ['center', 'below', 'above']],
  ['far from both', [0, 0.1, 0.001], ['below', 'center', 'above']],
])('labels of a trip with a stop %s', (_, easts, levels) => {
  // The same objects must be passed as point and trip, because a point is found in its trip by
  // identity.
  const trip = easts.map(east);
  const camera = { zoomLevel: 16, heading: 0, pitch: 0 };
  expect(trip.map((point) => labelLevelOnTrip(point, trip, camera))).toEqual(levels);
  expect(labelLevelOnTrip(east(0), [], camera)).toBe('center');
});

test('tall labels need more room', () => {
  const trip = [pickup, { ...pickup, lat: pickup.lat + 0.0005 }]; // 47 px above it
  const level = (labelHeight: number) =>
    labelLevelOnTrip(pickup, trip, { zoomLevel: 16, heading: 0, pitch: 0 }, labelHeight);
  // The limit is the label's height plus 2 px, but at least 40: 47 px are beyond 40, yet within 47
  // + 2 = 49.
  expect([level(38), level(47)]).toEqual(['center', 'below']);
});

test('labels face the middle of the trip', () => {
  // The middle lies between the outermost points, at 0.01; the stop at 0.005 does not shift it. A
  // point on the middle, or an empty trip, gets the fallback.
  const trip = [pickup, east(0.02), east(0.005)];
  const side = (point: typeof pickup, points = trip) => labelSideTowardTripCenter(point, points, 'left');
  expect([side(pickup), side(east(0.02)), side(east(0.01)), side(pickup, [])]).toEqual([
    'right',
    'left',
    'left',
    'left',
  ]);
});

test('pictures of vehicles grow with the zoom', () => {
  // Zoom 12 gives 10 + 28 * 0.4 = 21.2, so 21 px. Below 8 and above 18 the size no longer changes.
  const sizes = [5, 12, 13, 20].map(driverMarkerSizeForZoom);
  expect(sizes.map(({ width, height }) => [width, height])).toEqual([
    [10, 16],
    [21, 33],
    [24, 38],
    [38, 60],
  ]);
});
