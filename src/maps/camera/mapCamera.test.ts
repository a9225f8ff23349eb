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
  published.setState({ zoomLevel: 13, heading: 0, pitch: 0 });
  camera = createMapCamera({
    published,
    defaultCamera: { center: [106.7, 10.77], zoom: 13 },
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

test('what is asked for before the map can draw comes true at once when it can; the newest counts', () => {
  camera.request(framing(market));
  camera.request(framing(opera));
  expect(camera.flush()).toBe(false);
  camera.setFrame(phone);
  hasRenderer = false;
  expect(camera.flush()).toBe(false); // the renderer is still on its way
  hasRenderer = true;
  expect(camera.flush()).toBe(true);
  expect(moves).toEqual([expect.objectContaining({ center: [opera.lng, expect.any(Number)], zoom: 16, duration: 0 })]);
});

test('nobody asked for anything: the initial region, else the default', () => {
  camera.setFrame(phone);
  camera.flush();
  expect(lastMove()).toEqual({ center: [106.7, 10.77], zoom: 13 });
  camera.flush({ latitude: 10.7, longitude: 106.6, latitudeDelta: 0.0005, longitudeDelta: 0.0005 });
  expect(lastMove()).toMatchObject({ center: [106.6, expect.any(Number)], zoom: expect.closeTo(17.97, 2) });
});

test('the framing outlives a taller sheet, a smaller screen and a fresh map, until the user moves the map', () => {
  camera.setFrame(phone);
  camera.request(framing(market, opera));
  const fitted = lastMove();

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
  camera.setFrame({ ...phone, width: 300 });
  expect(moves).toEqual([]);
  camera.flush();
  expect(lastMove()).toEqual({ center: [106.71, 10.78], zoom: 15, bearing: 0, pitch: 0 });
});

test.each([
  { bearing: 0, pitch: 0 },
  { bearing: 90, pitch: 0 },
  { bearing: 210, pitch: 50 },
])('a sheet under the finger keeps what the user looks at on a map turned like %j', (turned) => {
  const map = { width: 390, height: 700, zoom: 15, ...turned, padding: { top: 0, bottom: 0 } };
  const start: LngLat = [106.71, 10.78];
  const seen = unproject({ ...map, center: start }, [195, 250]);
  camera.setFrame(phone);
  camera.movedByUser();
  camera.settled({ ...view(start), ...turned }, true);
  for (const insetBottom of [220, 260, 330, 400]) camera.setFrame({ ...phone, insetBottom }); // no report in between
  const [x, y] = project({ ...map, center: lastMove()?.center ?? start }, seen);
  expect([Math.round(x), Math.round(y)]).toEqual([195, 150]);
});

test('a sheet that shrinks while the user drags the map does not take it out of their hand', () => {
  camera.setFrame(phone);
  camera.takenByUser();
  camera.settled(view([106.71, 10.78]), true);
  camera.takenByUser();
  camera.setFrame({ ...phone, insetBottom: 140 });
  expect(moves).toEqual([]);
  camera.settled(view([106.72, 10.79]), true);
  camera.setFrame(phone);
  expect(lastMove()?.center[0]).toBe(106.72);
});

test('the camera follows one vehicle phase, and lets go when the user takes the map', () => {
  camera.setFrame(phone);
  camera.request(follow('pickup'));
  expect(moves).toEqual([]); // no phase yet
  camera.setPhaseKey('pickup');
  camera.request(follow('pickup', 90));
  camera.request(follow('pickup', 400)); // no heading: as before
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
  camera.request(follow('trip')); // a new phase begins with what the map shows
  expect(lastMove()).toMatchObject({ bearing: 45 });
});

test('markers hear of the camera only when it has changed', () => {
  let calls = 0;
  const stop = published.subscribe(() => {
    calls += 1;
  });
  camera.setFrame(phone);
  camera.request(framing(market));
  camera.request(framing(opera));
  camera.settled(view([106.71, 10.78], 16), true);
  expect(calls).toBe(1);

  camera.setPhaseKey('pickup');
  camera.request(follow('pickup', 270));
  camera.settled({ ...view([106.698, 10.7725], 18.0000001), bearing: -90, pitch: 55 }, true);
  stop();
  expect(calls).toBe(2);
});
