/*
 * Checks which touches get through after something on the screen has changed; `true` means that a
 * touch is accepted. `Sheet` draws nothing and only calls `usePressPause`, and `later` moves the
 * fake clock to a point within a pause or at its end.
 */
import { afterEach, beforeAll, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import { EVERYWHERE, pausePresses, usePressPause } from './pressPause';
import { SOS_ID } from './sosId';
import { touch } from './testTouch';

const Sheet = ({ shown }: { shown: string | boolean }) => {
  usePressPause(shown);
  return null;
};
const later = (ms: number) => act(async () => jest.advanceTimersByTime(ms));

beforeAll(() => void jest.useFakeTimers());
// Pauses are kept in the module and outlive a test, so the clock moves on by twice their length.
afterEach(() => void jest.advanceTimersByTime(1_000));

test('a second tap cannot press what the first has opened, changed or uncovered; other buttons work', async () => {
  const { rerender, unmount } = await render(<Sheet shown={false} />);
  // Each change starts from what the one before has left, so their order matters.
  const changes = [
    () => rerender(<Sheet shown="search" />),
    () => rerender(<Sheet shown="driver" />),
    () => rerender(<Sheet shown={false} />),
    () => rerender(<Sheet shown />),
    () => unmount(),
  ];
  for (const change of changes) {
    expect(touch(250, 680)).toBe(true);
    await later(20);
    await change();
    await later(400);
    // The pause lies around (250, 680) with a radius of 48. (265, 710) is about 34 away and
    // refused, (80, 680) is 170 away and accepted.
    expect([touch(265, 710), touch(250, 680), touch(80, 680)]).toEqual([false, false, true]);
    await later(100);
    expect(touch(250, 680)).toBe(true);
  }
});

test('an impatient second tap does not answer a sheet that opens late', async () => {
  const { rerender } = await render(<Sheet shown={false} />);
  touch(250, 680);
  await later(2_000);
  await rerender(<Sheet shown />);
  // The pause counts from the opening of the sheet, not from the tap, so 300 of its 500 ms have
  // passed.
  await later(300);
  expect(touch(250, 680)).toBe(false);
});

test('an offer that opens while the driver is tapping cannot be pressed by accident, but SOS can', async () => {
  touch(40, 60);
  pausePresses(EVERYWHERE);
  // This smaller pause is added to the wide one and does not replace it, so (250, 680) stays
  // refused.
  pausePresses(); // A sheet closes because of the offer.
  await later(400);
  expect([touch(250, 680), touch(40, 60), touch(40, 60, SOS_ID)]).toEqual([false, false, true]);
  await later(100);
  expect(touch(250, 680)).toBe(true);
});

test('if nothing has changed, every tap counts', () => {
  expect([touch(50, 50), touch(50, 50), touch(50, 50)]).toEqual([true, true, true]);
});
