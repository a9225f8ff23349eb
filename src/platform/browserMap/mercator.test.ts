/*
 * Compares the camera formulas with fixed pixels, for a flat camera and for a turned and tilted
 * one, and converts each pixel back to its point. The other tests check the centre used for
 * dragging and the width of lines between zoom stops.
 */
import { expect, test } from '@jest/globals';
import { centerFor, type FlatCamera, project, unproject } from './mercator';
import { widthAt } from './plainMap';

const BEN_THANH: [number, number] = [106.69805, 10.77253];
const OPERA: [number, number] = [106.70323, 10.77668];
const phone = { width: 412, height: 725 };
const overview: FlatCamera = {
  ...phone,
  center: [106.7006, 10.7746],
  zoom: 14.5,
  bearing: 0,
  pitch: 0,
  padding: { top: 0, bottom: 0 },
};
/**
 * The top padding moves the focus down to (725 + 240) / 2 = 482.5, so the camera's own centre must
 * appear at [206, 483].
 */
const navigation: FlatCamera = {
  ...phone,
  center: BEN_THANH,
  zoom: 17,
  bearing: 50,
  pitch: 55,
  padding: { top: 240, bottom: 0 },
};

// The expected pixels are those of the WebGL map.
test.each([
  ['overview', overview, BEN_THANH, [122, 432]],
  ['overview', overview, OPERA, [293, 293]],
  ['navigation', navigation, BEN_THANH, [206, 483]],
  ['navigation', navigation, OPERA, [215, 114]],
] as const)('%s: a point lies where the drawn map has it, and is found there again', (_, camera, point, pixel) => {
  const [x, y] = project(camera, [...point]);
  expect([Math.round(x), Math.round(y)]).toEqual(pixel);
  const [longitude, latitude] = unproject(camera, [x, y]);
  expect(longitude).toBeCloseTo(point[0], 8);
  expect(latitude).toBeCloseTo(point[1], 8);
});

test('while the map is dragged, the same point stays under the finger', () => {
  const center = centerFor(navigation, OPERA, [300, 400]);
  const [x, y] = project({ ...navigation, center }, OPERA);
  expect(x).toBeCloseTo(300, 3);
  expect(y).toBeCloseTo(400, 3);
});

// Below the first stop and above the last, the width stays constant. Zoom 15.5 is halfway from 14
// to 17, so the width is halfway from 4 to 8.
test.each([
  [9, 2],
  [12, 3],
  [14, 4],
  [15.5, 6],
  [19, 8],
])('at zoom %s a line that grows from 2 to 8 px is %s px wide', (zoom, width) => {
  expect(widthAt(zoom, ['interpolate', ['linear'], ['zoom'], 10, 2, 14, 4, 17, 8])).toBeCloseTo(width, 5);
});
