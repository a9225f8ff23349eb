import type { Position, PositionOptions, WatchOptions } from './location';
import { answerOf } from './permissionAnswer';
import { failOrHang, onTestSetting, testSetting } from './testDevice';
import { requestTestPermission } from './testPermission';
import { isWithin, positionFromTest } from './testPosition';
import type { PermissionAnswer, Unsubscribe } from './types';

let lastSample: Position | null = null;

export async function locationServicesOn(): Promise<boolean> {
  return testSetting('locationServices') ?? true;
}

export async function locationPermission(): Promise<PermissionAnswer> {
  const state = testSetting('locationPermission') ?? (await navigator.permissions.query({ name: 'geolocation' })).state;
  return answerOf(state === 'prompt' ? 'undetermined' : state);
}

export async function requestLocationPermission(): Promise<PermissionAnswer> {
  if (testSetting('locationPermission')) return requestTestPermission('locationPermission');
  const before = await locationPermission();
  if (before.status !== 'undetermined') return before;
  await readPosition('balanced').catch(() => undefined); // only a request for the position brings the prompt
  return locationPermission();
}

/** Browsers have none. */
export async function backgroundLocationPermission(): Promise<PermissionAnswer> {
  return answerOf(testSetting('backgroundLocationPermission') ?? 'denied');
}

export const requestBackgroundLocationPermission = backgroundLocationPermission;

export async function lastKnownPosition(limits: {
  maxAge: number;
  requiredAccuracy: number;
}): Promise<Position | null> {
  return lastSample && isWithin(lastSample, limits) ? lastSample : null;
}

export async function currentPosition({ accuracy }: PositionOptions): Promise<Position> {
  const wish = testSetting('position');
  if (wish === 'fail' || wish === 'hang') await failOrHang(wish);
  lastSample = typeof wish === 'object' ? positionFromTest(wish) : await readPosition(accuracy);
  return lastSample;
}

export async function watchPosition(
  { accuracy, timeInterval, distanceInterval }: WatchOptions,
  onPosition: (position: Position) => void,
): Promise<Unsubscribe> {
  if (!(await locationPermission()).granted) throw new Error('The position may not be read.');
  let latest: Position | null = null;
  let reported: Position | null = null;

  // Browsers report only changes. Without a distance the phone goes on reporting while it stands still.
  const report = () => {
    const isLost = typeof testSetting('position') === 'string'; // as in a tunnel
    if (!latest || isLost || (reported && distanceInterval > metersBetween(reported, latest))) return;
    reported = { ...latest, timestamp: Date.now() };
    onPosition(reported);
  };
  const stopSamples = watchSamples(accuracy, (sample) => {
    latest = sample;
    if (!reported) report();
  });
  const timer = setInterval(report, timeInterval);
  return () => {
    stopSamples();
    clearInterval(timer);
  };
}

/** Every new position: the test's, or else the browser's. */
function watchSamples(accuracy: PositionOptions['accuracy'], onSample: (position: Position) => void): Unsubscribe {
  const sample = (position: Position) => {
    lastSample = position;
    onSample(position);
  };
  const stopTest = onTestSetting('position', (wish) => typeof wish === 'object' && sample(positionFromTest(wish)));
  const wish = testSetting('position');
  if (typeof wish === 'object') sample(positionFromTest(wish));
  else if (lastSample) onSample(lastSample); // a further watch hears nothing while the position stays the same
  const watch = navigator.geolocation.watchPosition(
    (found) => {
      if (!testSetting('position')) sample(toPosition(found));
    },
    null,
    optionsOf(accuracy),
  );
  return () => {
    stopTest();
    navigator.geolocation.clearWatch(watch);
  };
}

function readPosition(accuracy: PositionOptions['accuracy']): Promise<Position> {
  return new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(
      (found) => resolve(toPosition(found)),
      (error) => reject(new Error(error.message)),
      optionsOf(accuracy),
    ),
  );
}

const optionsOf = (accuracy: PositionOptions['accuracy']) => ({
  enableHighAccuracy: accuracy === 'high',
  maximumAge: 0,
});

function toPosition({ coords, timestamp }: GeolocationPosition): Position {
  const { latitude, longitude, accuracy, heading } = coords;
  return { coords: { latitude, longitude, accuracy, heading: Number.isNaN(heading) ? null : heading }, timestamp };
}

/** Near enough for the few metres of a watch. */
function metersBetween({ coords: from }: Position, { coords: to }: Position): number {
  const metersPerDegree = 111_320;
  const north = to.latitude - from.latitude;
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  return Math.hypot(north, east) * metersPerDegree;
}
