/*
 * Steps the 100 ms wait of the rest detector by hand with fake timers and collects each report.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { createCameraRest } from './cameraRest';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test("a drag and the map's glide after it are one move by the user; a later move by the app is not theirs", () => {
  const moves: [string, boolean][] = [];
  const rest = createCameraRest<string>((view, byUser) => moves.push([view, byUser]));

  rest.moving(true);
  rest.standing('finger lifted');
  // Only 60 of the 100 ms pass, so the next call still cancels this report.
  jest.advanceTimersByTime(60);
  // `false` does not erase the earlier `true`, so the glide still counts as the user's.
  rest.moving(false); // The map glides on.
  jest.advanceTimersByTime(500);
  rest.standing('glide ended');
  jest.advanceTimersByTime(100);
  expect(moves).toEqual([['glide ended', true]]);

  // The first report has reset the flag, so this move starts as the app's.
  rest.moving(false);
  rest.standing('centred');
  jest.advanceTimersByTime(100);
  expect(moves).toEqual([
    ['glide ended', true],
    ['centred', false],
  ]);
});
