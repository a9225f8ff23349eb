/*
 * Runs `createRecorder` on a silent machine under Jest's fake clock, which moves both the timers
 * and `performance.now()`. `aRecording` supplies the machine. Each test starts the recorder, lets
 * time pass and ends the recording, one through `stop` and the other through `ended`.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { createRecorder } from './recorder';

beforeEach(() => {
  jest.useFakeTimers();
});

function aRecording() {
  let startedAt: number | null = null;
  return createRecorder({
    start: () => {
      startedAt = performance.now();
    },
    stop: async () => {
      // From here on `lengthMs` gives 0, so the recorder must read the length before it calls
      // this.
      startedAt = null;
      return 'file:///cache/trip.m4a';
    },
    lengthMs: () => (startedAt === null ? 0 : performance.now() - startedAt),
  });
}

test('the length is reported every second, and kept after the stop, which resets the machine', async () => {
  const { recorder, ended } = aRecording();
  const lengths: number[] = [];
  const end = jest.fn();
  recorder.onProgress((length) => lengths.push(length));
  recorder.onEnded(end);
  await recorder.start();
  jest.advanceTimersByTime(2_500);
  const stopping = recorder.stop();
  ended(); // The machine also reports our own stop.
  expect(await stopping).toEqual({ uri: 'file:///cache/trip.m4a', durationMs: 2_500 });
  jest.advanceTimersByTime(5_000);
  // The interval reports at 1,000 and 2,000 ms. `stop` reads 2,500 without telling the listeners
  // and clears the interval, so the 5,000 ms after it add nothing.
  expect(lengths).toEqual([1_000, 2_000]);
  expect(end).not.toHaveBeenCalled();
});

test('a recording that the driver ends from the notification keeps its file and its full length', async () => {
  const { recorder, ended } = aRecording();
  const end = jest.fn();
  recorder.onEnded(end);
  await recorder.start();
  jest.advanceTimersByTime(1_000);
  const asleep = 600_000; // In the background the timer stops, but the clock goes on.
  // Only the clock jumps here and the interval does not fire: the last reading stays at 1,000, and
  // `ended` adds the 600,000 since then.
  jest.spyOn(performance, 'now').mockReturnValue(performance.now() + asleep);
  ended();
  ended();
  expect(end).toHaveBeenCalledTimes(1);
  expect(await recorder.stop()).toEqual({ uri: 'file:///cache/trip.m4a', durationMs: 1_000 + asleep });
});
