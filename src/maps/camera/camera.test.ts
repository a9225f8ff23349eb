/*
 * Checks the camera arithmetic as plain functions of pixels, degrees and zoom, with no map
 * involved. The visual focus comes first because fitting builds on it: a fit picks a zoom, then
 * shifts the centre by the bias, and latitudeUnderVisualFocus has to undo that shift. Zoom limits,
 * vehicle padding and the route and phase key helpers follow.
 */
import { expect, test } from '@jest/globals';
import {
  cameraBiasFrac,
  cameraForCoordinates,
  latDeltaForZoom,
  latitudeUnderVisualFocus,
  navigationCameraPadding,
  regionToZoom,
  visibleBoundsToRegion,
  visualFocusTopFraction,
} from './cameraGeometry';
import { buildCameraPhaseKey, mapRouteCoordinates, pickupApproachZoom } from './rideCamera';

const center = { lat: 10.7769, lng: 106.7009 };
const airport = { lat: 10.8231, lng: 106.6297 };

// With 100 px covered above and 300 below, the free band runs from 100 to 500, so its middle is
// 300 / 800 = 0.375. A 700 px sheet counts as only 0.78 * 800 = 624 px.
test.each([
  // height, top, bottom, focus
  [800, 100, 300, 0.375],
  [800, 0, 0, 0.5],
  [800, 0, 700, 0.11], // a strip of the map stays visible, however tall the sheet is
  [0, 100, 300, 0.5],
])('a map of %d px, covered %d above and %d below: visual focus at %d', (height, top, bottom, focus) => {
  expect(visualFocusTopFraction(height, top, bottom)).toBeCloseTo(focus, 10);
  expect(cameraBiasFrac(height, top, bottom)).toBeCloseTo(0.5 - focus, 10);
});

test('fitting shows every point above the sheet, centred on the focus points', () => {
  const both = cameraForCoordinates([center, airport], 800, 390, 100, 300);
  // Width decides this zoom: 1.5 times the 0.0712 degrees of longitude must fit into 0.92 * 390 =
  // 358.8 px, which needs a lower zoom than the latitudes do.
  expect(both.zoomLevel).toBeCloseTo(11.21, 2);
  expect(both.centerCoordinate[1]).toBeCloseTo(10.8 - 0.0292, 4);
  expect(cameraForCoordinates([center, airport], 800, 390, 100, 300, [])).toEqual(both);

  const latSpan = latDeltaForZoom(both.zoomLevel, 800, 10.8);
  expect(latitudeUnderVisualFocus(both.centerCoordinate[1], latSpan, 800, 100, 300)).toBeCloseTo(10.8, 10);

  const aroundPickup = cameraForCoordinates([center, airport], 800, 390, 100, 300, [center]);
  expect(aroundPickup.focusCoordinate).toEqual([center.lng, center.lat]);
  expect(aroundPickup.zoomLevel).toBeCloseTo(both.zoomLevel - 1, 2); // twice the span to each side
});

test('zooms stay within what the map can draw', () => {
  const zoomOfOne = (...zooms: [number?, number?]) =>
    cameraForCoordinates([center], 800, 390, 0, 0, undefined, ...zooms).zoomLevel;
  // An automatic fit stops at 16, while an explicit zoom may reach 18. A maximum caps either, but
  // is itself raised to at least 3.
  expect([zoomOfOne(), zoomOfOne(25), zoomOfOne(17, 15), zoomOfOne(undefined, 1)]).toEqual([16, 18, 15, 3]);
  expect([0, 0.0001, 360].map(regionToZoom)).toEqual([18, 18, 3]);
  expect(regionToZoom(0.02)).toBeCloseTo(14.14, 2);
  expect(pickupApproachZoom(center, center)).toBe(16);
  expect(pickupApproachZoom(center, { ...center, lat: center.lat + 0.05 })).toBeCloseTo(12.23, 2);
});

// The vehicle sits 72% down the visible band. For 100 and 300 that is 100 + 0.72 * 400 = 388, and
// 2 * 388 - 800 = -24 becomes 24 px of bottom padding. A 50 px map gets none, since 64 px must
// stay unpadded.
test.each([
  [800, 0, 0, 352, 0],
  [800, 100, 300, 0, 24],
  [800, 0, 600, 0, 512],
  [800, 700, 500, 200, 0], // bar and sheet overlap
  [50, 0, 0, 0, 0],
  [0, 0, 0, 0, 0],
])('vehicle camera on %d px, covered %d above and %d below', (height, top, bottom, paddingTop, paddingBottom) => {
  expect(navigationCameraPadding(height, top, bottom)).toEqual({ paddingTop, paddingBottom });
});

test('a region has a span even if the renderer reports none', () => {
  expect(visibleBoundsToRegion([106.7, 10.8], [106.7, 10.79, 106.7, 10.81])).toEqual({
    latitude: 10.8,
    longitude: 106.7,
    latitudeDelta: expect.closeTo(0.02, 10),
    longitudeDelta: 0.000001,
  });
});

test('an estimated route is not drawn, and the camera phase key names everything that frames the trip anew', () => {
  const route = { coordinates: [center, airport], isFallback: false };
  expect(mapRouteCoordinates(route)).toBe(route.coordinates);
  expect([null, { ...route, isFallback: true }, { ...route, coordinates: [center] }].map(mapRouteCoordinates)).toEqual([
    [],
    [],
    [],
  ]);
  const ride = { status: 'ACCEPTED', activeRideId: 'r-1', pickup: center, dropoff: airport };
  const ready = { intermediateArrived: false, driverReady: true };
  expect(buildCameraPhaseKey({ ...ride, ...ready })).toBe(
    'ACCEPTED|r-1|10.77690,106.70090|10.82310,106.62970|none|arrived0|driver1',
  );
  expect(buildCameraPhaseKey({ intermediateArrived: true, driverReady: false })).toBe(
    'idle|draft|none|none|none|arrived1|driver0',
  );
});
