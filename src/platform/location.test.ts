/*
 * Tests the browser's positions under a fake clock that starts at 0, so timestamps and ages are
 * exact numbers. Most tests place the phone through the `position` setting; one clears it to let a
 * simulated browser answer instead. The last sample lives in the module and outlasts each watch,
 * which the tests of the second watch and of the last known position rely on.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { lastKnownPosition, watchPosition } from './location.web.ts';
import { testDevice } from './testDevice';

const street = { latitude: 10.7725, longitude: 106.698 };
/**
 * 0.00009 degrees of latitude are about 10 m, and the 0.00045 degrees of the next point about 50
 * m. They lie on either side of the 30 m that the distance test uses.
 */
const tenMetersNorth = { latitude: 10.77259, longitude: 106.698 };
const fiftyMetersNorth = { latitude: 10.77295, longitude: 106.698 };
const clearWatch = jest.fn();

beforeEach(() => {
  jest.useFakeTimers({ now: 0 });
  // This browser never reports by itself; 7 is the id that stopping the watch must pass to
  // `clearWatch`.
  Object.assign(navigator, { geolocation: { watchPosition: () => 7, clearWatch } });
  testDevice.set('locationPermission', 'granted');
  testDevice.set('position', street);
});
afterEach(() => {
  jest.useRealTimers();
  testDevice.reset();
});

test('a watch without a distance keeps reporting while the phone stands still', async () => {
  const times: number[] = [];
  const stop = await watchPosition({ accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 }, (position) =>
    times.push(position.timestamp),
  );
  jest.advanceTimersByTime(3_000);
  stop();
  jest.advanceTimersByTime(3_000);
  // The report at 0 comes with the first sample, the other three from the timer. The three seconds
  // after `stop` add nothing.
  expect(times).toEqual([0, 1_000, 2_000, 3_000]);
  expect(clearWatch).toHaveBeenCalledWith(7);
});

test('a second watch starts with the last position that the browser reported to the first one', async () => {
  const coords = { ...street, accuracy: 5, heading: null };
  const found = jest.fn((onFound: PositionCallback) => onFound({ coords, timestamp: 0 } as GeolocationPosition));
  const silent = jest.fn(() => 8);
  Object.assign(navigator, { geolocation: { watchPosition: found, clearWatch } });
  // While a test position is set, the browser's reports are ignored.
  testDevice.set('position', undefined);
  const options = { accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 } as const;
  // Stopped as soon as it has started; the sample that `found` delivered is kept all the same.
  (await watchPosition(options, () => undefined))();
  Object.assign(navigator, { geolocation: { watchPosition: silent, clearWatch } });
  jest.advanceTimersByTime(40_000);

  const heard = jest.fn();
  (await watchPosition(options, heard))();
  // The sample was taken at 0, but a report carries the time at which it is made.
  expect(heard).toHaveBeenCalledWith({ coords, timestamp: 40_000 });
});

test('a watch with a distance reports nothing until the phone has moved that far', async () => {
  const latitudes: number[] = [];
  const stop = await watchPosition({ accuracy: 'balanced', timeInterval: 10_000, distanceInterval: 30 }, (position) =>
    latitudes.push(position.coords.latitude),
  );
  testDevice.set('position', tenMetersNorth);
  // Two ticks pass, and both find the phone only 10 m from the last report.
  jest.advanceTimersByTime(20_000);
  testDevice.set('position', fiftyMetersNorth);
  // The first tick reports the move of 50 m. The second measures 0 m from that report and stays
  // silent.
  jest.advanceTimersByTime(20_000);
  stop();
  expect(latitudes).toEqual([street.latitude, fiftyMetersNorth.latitude]);
});

test('an old or inaccurate position does not count as the last known one', async () => {
  const stop = await watchPosition({ accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 }, () => undefined);
  stop();
  jest.advanceTimersByTime(60_000);
  // The sample is exactly 60,000 ms old, and an age equal to the limit still counts. One second
  // less rules it out, and so does a required accuracy of 4 m.
  expect(await lastKnownPosition({ maxAge: 60_000, requiredAccuracy: 100 })).toMatchObject({ coords: street });
  expect(await lastKnownPosition({ maxAge: 59_000, requiredAccuracy: 100 })).toBeNull();
  expect(await lastKnownPosition({ maxAge: 60_000, requiredAccuracy: 4 })).toBeNull();
});

test('a watch without the permission fails at its start', async () => {
  testDevice.set('locationPermission', 'denied');
  const watch = watchPosition({ accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 }, () => undefined);
  await expect(watch).rejects.toThrow();
});
