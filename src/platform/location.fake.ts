/*
 * Plays the phone's location from test settings, without a real device. `currentPosition` and
 * `watchPosition` both store what they hand out in `lastSample`, and `lastKnownPosition` reads
 * only from there, so it has no answer until one of them has delivered a position.
 */
import type { Position } from './location';
import { failOrHang, onTestReset, onTestSetting, testDevice, testSetting } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';
import { isWithin, positionFromTest } from './testPosition';
import type { PermissionAnswer, Unsubscribe } from './types';

const benThanhMarket = { latitude: 10.7725, longitude: 106.698 };

let lastSample: Position | null = null;
// Module state outlasts a single test, so without this a test could find the position of an
// earlier one.
onTestReset(() => {
  lastSample = null;
});

export const locationServicesOn = async () => testSetting('locationServices') ?? true;

export const locationPermission = async () => positionAnswer(await readTestPermission('locationPermission'));
/** If the phone gives only the approximate position, another request offers the precise one. */
export async function requestLocationPermission(): Promise<PermissionAnswer> {
  // Must come before the answer is built, because `positionAnswer` reads this setting. Only a
  // prompt that will be granted makes the position precise.
  if (testSetting('promptAnswer') === 'granted') testDevice.set('approximateLocation', false);
  return positionAnswer(await requestTestPermission('locationPermission'));
}
/**
 * A refused permission is never approximate, whatever the setting says.
 */
const positionAnswer = (answer: PermissionAnswer): PermissionAnswer => ({
  ...answer,
  isApproximate: answer.granted && testSetting('approximateLocation'),
});
export const backgroundLocationPermission = () => readTestPermission('backgroundLocationPermission');
export const requestBackgroundLocationPermission = () => requestTestPermission('backgroundLocationPermission');

export async function lastKnownPosition(limits: {
  maxAge: number;
  requiredAccuracy: number;
}): Promise<Position | null> {
  return lastSample && isWithin(lastSample, limits) ? lastSample : null;
}

export async function currentPosition(): Promise<Position> {
  const wish = testSetting('position') ?? benThanhMarket;
  if (wish === 'fail' || wish === 'hang') await failOrHang(wish);
  lastSample = positionFromTest(typeof wish === 'object' ? wish : benThanhMarket);
  return lastSample;
}

/** Reports each position that a test sets: `testDevice.set('position', { latitude, longitude })`. Uses no timers. */
export async function watchPosition(_: unknown, onPosition: (position: Position) => void): Promise<Unsubscribe> {
  // Checked only at the start: a permission that is withdrawn later does not end the watch.
  if (!(await locationPermission()).granted) throw new Error('The position may not be read.');
  return onTestSetting('position', (wish) => {
    // A cleared position, 'fail' or 'hang' has no coordinates, so nothing is reported and the last
    // sample stays.
    if (typeof wish !== 'object') return;
    lastSample = positionFromTest(wish);
    onPosition(lastSample);
  });
}
