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
afterEach(() => void jest.advanceTimersByTime(1_000));

test('the second tap presses nothing that the first has brought up, changed or uncovered; other buttons work at once', async () => {
  const { rerender, unmount } = await render(<Sheet shown={false} />);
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
    expect([touch(265, 710), touch(250, 680), touch(80, 680)]).toEqual([false, false, true]);
    await later(100);
    expect(touch(250, 680)).toBe(true);
  }
});

test('a sheet that comes up late is not answered by the next impatient tap', async () => {
  const { rerender } = await render(<Sheet shown={false} />);
  touch(250, 680);
  await later(2_000);
  await rerender(<Sheet shown />);
  await later(300);
  expect(touch(250, 680)).toBe(false);
});

test('an offer that comes while the driver taps cannot be pressed by chance, and SOS can be pressed all the same', async () => {
  touch(40, 60);
  pausePresses(EVERYWHERE);
  pausePresses(); // a sheet has given way to it
  await later(400);
  expect([touch(250, 680), touch(40, 60), touch(40, 60, SOS_ID)]).toEqual([false, false, true]);
  await later(100);
  expect(touch(250, 680)).toBe(true);
});

test('where nothing has changed, every tap counts', () => {
  expect([touch(50, 50), touch(50, 50), touch(50, 50)]).toEqual([true, true, true]);
});
