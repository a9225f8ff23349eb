/*
 * Reads permission and position from the browser, unless a test setting replaces them.
 * `currentPosition` and the watches store each new sample in `lastSample`, from which
 * `lastKnownPosition` answers and a new watch can start. A watch has two parts: `watchSamples`
 * delivers changes, and a timer in `watchPosition` decides when the newest one is reported.
 */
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
  // The browser is asked only if no test permission is set. Its 'prompt' means that the user has
  // not decided yet.
  const state = testSetting('locationPermission') ?? (await navigator.permissions.query({ name: 'geolocation' })).state;
  return answerOf(state === 'prompt' ? 'undetermined' : state);
}

export async function requestLocationPermission(): Promise<PermissionAnswer> {
  if (testSetting('locationPermission')) return requestTestPermission('locationPermission');
  const before = await locationPermission();
  // Once the user has decided, reading a position would bring no prompt.
  if (before.status !== 'undetermined') return before;
  // Browsers show the prompt only when the position is requested.
  await readPosition('balanced').catch(() => undefined);
  // A failed reading may be a refusal or just a missing position, so the permission itself is read
  // again.
  return locationPermission();
}

/** Browsers have no background positions. */
export async function backgroundLocationPermission(): Promise<PermissionAnswer> {
  return answerOf(testSetting('backgroundLocationPermission') ?? 'denied');
}

/**
 * There is nothing to ask the user for, so a request only reads the answer.
 */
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
  // Checked before anything is registered, so a rejected watch leaves nothing to stop.
  if (!(await locationPermission()).granted) throw new Error('The position may not be read.');
  let latest: Position | null = null;
  // Distances are measured from the last report, not from the last sample, so small steps add up.
  // With a distance of 30 m, moves to 12 m and 24 m are held back, and 36 m is reported.
  let reported: Position | null = null;

  // Browsers report only changes. Phones keep reporting while they stand still, unless a distance is set.
  const report = () => {
    // The test simulates a lost position, for example in a tunnel.
    const isLost = typeof testSetting('position') === 'string';
    if (!latest || isLost || (reported && distanceInterval > metersBetween(reported, latest))) return;
    // The copy gets the current time, so a position repeated while standing still does not look
    // old. `lastSample` keeps its own timestamp.
    reported = { ...latest, timestamp: Date.now() };
    onPosition(reported);
  };
  // A sample can arrive before this call returns, so `report` and its variables must exist by now.
  const stopSamples = watchSamples(accuracy, (sample) => {
    latest = sample;
    // The first sample does not wait for the timer; later ones do.
    if (!reported) report();
  });
  const timer = setInterval(report, timeInterval);
  return () => {
    stopSamples();
    clearInterval(timer);
  };
}

/** Reports each new position: that of the test if it has set one, otherwise the browser's. */
function watchSamples(accuracy: PositionOptions['accuracy'], onSample: (position: Position) => void): Unsubscribe {
  // For new positions only. A remembered one goes straight to `onSample`, because it is already
  // stored.
  const sample = (position: Position) => {
    lastSample = position;
    onSample(position);
  };
  const stopTest = onTestSetting('position', (wish) => typeof wish === 'object' && sample(positionFromTest(wish)));
  const wish = testSetting('position');
  if (typeof wish === 'object') sample(positionFromTest(wish));
  // Browsers report nothing to a second watch while the position stays the same.
  else if (lastSample) onSample(lastSample);
  const watch = navigator.geolocation.watchPosition(
    (found) => {
      // Read anew for each report: the browser's positions are dropped while the setting holds
      // anything, even 'fail' or 'hang', and count again once it is cleared.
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

/**
 * With `maximumAge` 0 the browser may not answer with a cached position.
 */
const optionsOf = (accuracy: PositionOptions['accuracy']) => ({
  enableHighAccuracy: accuracy === 'high',
  maximumAge: 0,
});

function toPosition({ coords, timestamp }: GeolocationPosition): Position {
  const { latitude, longitude, accuracy, heading } = coords;
  // Browsers may give NaN as the heading of a device that stands still; callers get `null` for
  // that as well.
  return { coords: { latitude, longitude, accuracy, heading: Number.isNaN(heading) ? null : heading }, timestamp };
}

/** Exact enough for the few metres of a watch. */
function metersBetween({ coords: from }: Position, { coords: to }: Position): number {
  const metersPerDegree = 111_320;
  const north = to.latitude - from.latitude;
  // Degrees of longitude get narrower away from the equator. At latitude 10.77 the cosine is about
  // 0.98, so 0.001 degrees east are about 109 m instead of 111 m.
  const east = (to.longitude - from.longitude) * Math.cos((from.latitude * Math.PI) / 180);
  return Math.hypot(north, east) * metersPerDegree;
}
