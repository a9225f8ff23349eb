/*
 * Checks the push decision on both sides of its limits: just below them nothing is pushed, at the
 * limit itself it is.
 */
import { expect, test } from '@jest/globals';
import { decideDriverTelemetryPush } from './driverTelemetry';

// An undefined distance counts as infinitely far, so it is pushed even after 0 ms.
test.each([
  // on a trip  since the last push  moved m    pushed
  [false, 0, undefined, true],
  [false, 59_999, 49.9, false],
  [false, 0, 50, true],
  [false, 60_000, 0, true],
  [true, 0, undefined, true],
  [true, 11_999, 7.9, false],
  [true, 12_000, 7.9, true],
  [true, 4_999, 24.9, false],
  [true, 5_000, 8, true],
  [true, 0, 25, true],
])('on a trip: %s, %d ms later, %s m away: %s', (onTrip, elapsedMs, distanceFromLastPushM, shouldPush) => {
  expect(decideDriverTelemetryPush({ onTrip, elapsedMs, distanceFromLastPushM }).shouldPush).toBe(shouldPush);
});
