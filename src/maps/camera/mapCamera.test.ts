/*
 * Drives the map camera through sequences of requests, frame changes and user gestures, and
 * compares the moves it hands to a fake renderer. Nothing moves until a frame of drawable size is
 * set, so the tests call setFrame before they expect a move. The fake never reports back by
 * itself: a test calls settled where the camera is to learn where the map came to rest. The
 * published store is the second output, and it also supplies the starting zoom and a fallback
 * heading.
 */
import { beforeEach, expect, test } from '@jest/globals';
import { project, unproject } from '@/platform/browserMap/mercator';
import type { CameraMove, CameraView, LngLat } from '@/platform/map';
import { createPublishedCamera } from '../map/mapCameraContext';
import type { MapCameraRequest } from '../map/mapTypes';
import { createMapCamera, type MapCamera } from './mapCamera';

const market = { lat: 10.7725, lng: 106.698 };
const opera = { lat: 10.7767, lng: 106.7032 };
const phone = { width: 390, height: 700, insetTop: 0, insetBottom: 200 };

let moves: CameraMove[];
let hasRenderer: boolean;
let camera: MapCamera;
const published = createPublishedCamera({ zoomLevel: 13, heading: 0, pitch: 0 });
const lastMove = () => moves.at(-1);

beforeEach(() => {
  moves = [];
  hasRenderer = true;
  // The store outlives the single test, so it is reset here, before createMapCamera reads its
  // zoom.
  published.setState({ zoomLevel: 13, heading: 0, pitch: 0 });
  camera = createMapCamera({
    published,
    defaultCamera: { center: [106.7, 10.77], zoom: 13 },
    // Push returns the new length, so a recorded move counts as carried out; without a renderer
    // nothing is recorded and the result is false.
    move: (move) => hasRenderer && moves.push(move) > 0,
  });
});

const framing = (...coords: (typeof market)[]): MapCameraRequest => ({ kind: 'fit', coords, durationMs: 500 });
const follow = (phaseKey: string, heading?: number): MapCameraRequest => ({
  kind: 'nav',
  opts: { ...market, phaseKey, heading },
  durationMs: 300,
});
const view = (center: [number, number], zoom = 15): CameraView => ({
  center,
  zoom,
  bearing: 0,
  pitch: 0,
  bounds: [center[0] - 0.005, center[1] - 0.01, center[0] + 0.005, center[1] + 0.01],
});

test('the newest camera request made before the map can draw is carried out as soon as it can', () => {
  camera.request(framing(market));
  camera.request(framing(opera));
  expect(camera.flush()).toBe(false);
  camera.setFrame(phone);
  hasRenderer = false;
  // This failed attempt already clears the pending request, but run has stored it as the last one.
  // The next flush therefore repeats it from there.
  expect(camera.flush()).toBe(false); // the renderer is not ready yet
  hasRenderer = true;
  expect(camera.flush()).toBe(true);
  expect(moves).toEqual([expect.objectContaining({ center: [opera.lng, expect.any(Number)], zoom: 16, duration: 0 })]);
});

test('without a request the map shows the initial region, or the default camera if there is none', () => {
  camera.setFrame(phone);
  camera.flush();
  expect(lastMove()).toEqual({ center: [106.7, 10.77], zoom: 13 });
  // The span of 0.0005 degrees is raised to 0.0014, and log2(360 / 0.0014) is 17.97. The default
  // camera shown before was not stored as a request, so the region gets its turn.
  camera.flush({ latitude: 10.7, longitude: 106.6, latitudeDelta: 0.0005, longitudeDelta: 0.0005 });
  expect(lastMove()).toMatchObject({ center: [106.6, expect.any(Number)], zoom: expect.closeTo(17.97, 2) });
});

test('the requested framing survives a taller sheet, a smaller screen and a new map, until the user moves the map', () => {
  camera.setFrame(phone);
  camera.request(framing(market, opera));
  const fitted = lastMove();

  // Only the sheet changes, so the zoom stays. The focus rises from 250 to 150 px below the top,
  // which puts the map's centre further south.
  camera.setFrame({ ...phone, insetBottom: 400 });
  expect(lastMove()).toMatchObject({ zoom: fitted?.zoom, duration: 0 });
  expect(lastMove()?.center[1]).toBeLessThan(fitted?.center[1] ?? 0);
  camera.setFrame({ ...phone, height: 400 });
  expect(lastMove()?.zoom).toBeLessThan(fitted?.zoom ?? 0);
  camera.setFrame(phone);
  camera.flush();
  expect(lastMove()).toEqual({ ...fitted, duration: 0 });

  camera.movedByUser();
  camera.settled(view([106.71, 10.78]), true);
  moves = [];
  // A new width alone leaves the visual focus at the same height, so the user's view needs no
  // correction.
  camera.setFrame({ ...phone, width: 300 });
  expect(moves).toEqual([]);
  camera.flush();
  expect(lastMove()).toEqual({ center: [106.71, 10.78], zoom: 15, bearing: 0, pitch: 0 });
});

test.each([
  { bearing: 0, pitch: 0 },
  { bearing: 90, pitch: 0 },
  { bearing: 210, pitch: 50 },
])('while the user drags the sheet, the map keeps showing what they were looking at, turned like %j', (turned) => {
  const map = { width: 390, height: 700, zoom: 15, ...turned, padding: { top: 0, bottom: 0 } };
  const start: LngLat = [106.71, 10.78];
  // With 200 px of 700 covered, the visual focus is 500 / 2 = 250 px from the top; at 400 px
  // covered it is 150. The ground point seen here must end up there, so errors from the four steps
  // must not add up to a pixel.
  const seen = unproject({ ...map, center: start }, [195, 250]);
  camera.setFrame(phone);
  camera.movedByUser();
  camera.settled({ ...view(start), ...turned }, true);
  // the renderer reports nothing between these steps
  for (const insetBottom of [220, 260, 330, 400]) camera.setFrame({ ...phone, insetBottom });
  const [x, y] = project({ ...map, center: lastMove()?.center ?? start }, seen);
  expect([Math.round(x), Math.round(y)]).toEqual([195, 150]);
});

test('while the user drags the map, a shrinking sheet does not move the camera', () => {
  camera.setFrame(phone);
  camera.dragStarted();
  // Leaves a reported view behind, so that below it is the second drag, not a missing view, that
  // holds the camera still.
  camera.settled(view([106.71, 10.78]), true);
  camera.dragStarted();
  camera.setFrame({ ...phone, insetBottom: 140 });
  expect(moves).toEqual([]);
  camera.settled(view([106.72, 10.79]), true);
  camera.setFrame(phone);
  expect(lastMove()?.center[0]).toBe(106.72);
});

test('the camera follows the vehicle during one phase, and stops when the user moves the map', () => {
  camera.setFrame(phone);
  camera.request(follow('pickup'));
  expect(moves).toEqual([]); // ignored: no phase is set yet
  camera.setPhaseKey('pickup');
  camera.request(follow('pickup', 90));
  camera.request(follow('pickup', 400)); // 400 is no valid heading: the last one stays
  expect(moves.map(({ bearing, pitch, zoom }) => [bearing, pitch, zoom])).toEqual([
    [90, 55, 18],
    [90, 55, 18],
  ]);

  camera.releaseNavigation();
  camera.request(follow('pickup', 100));
  camera.setFrame({ ...phone, insetBottom: 300 });
  expect(moves).toHaveLength(2);
  published.setState({ heading: 45 });
  camera.setPhaseKey('trip');
  // The last heading followed was 90. It belongs to the old phase and is dropped, so the published
  // 45 is used.
  camera.request(follow('trip')); // a new phase starts with the heading that the map has
  expect(lastMove()).toMatchObject({ bearing: 45 });
});

test('markers are notified only when the camera has changed', () => {
  let calls = 0;
  const stop = published.subscribe(() => {
    calls += 1;
  });
  camera.setFrame(phone);
  camera.request(framing(market));
  // Both single points are fitted at zoom 16, north up. The centre is not part of the published
  // state, so only the first request notifies.
  camera.request(framing(opera));
  camera.settled(view([106.71, 10.78], 16), true);
  expect(calls).toBe(1);

  camera.setPhaseKey('pickup');
  camera.request(follow('pickup', 270));
  // A bearing of -90 equals 270, and the zoom differs by less than 0.001, so the report adds no
  // third call.
  camera.settled({ ...view([106.698, 10.7725], 18.0000001), bearing: -90, pitch: 55 }, true);
  stop();
  expect(calls).toBe(2);
});
