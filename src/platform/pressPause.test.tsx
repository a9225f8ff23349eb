import { afterEach, beforeAll, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import {
  noteTouch,
  noteWayBack,
  PRESS_PAUSE_MS,
  pausePresses,
  pausePressesOfPage,
  refusesTouch,
  usePressPause,
} from './pressPause';

const Sheet = ({ shown }: { shown: string | boolean }) => {
  usePressPause(shown);
  return null;
};
const later = (ms: number) => act(async () => jest.advanceTimersByTime(ms));
/** A finger comes down here. Answers whether it can press something. */
function touch(pageX: number, pageY: number, timestamp = performance.now()): boolean {
  const event = { nativeEvent: { changedTouches: [{ pageX, pageY }], timestamp } } as unknown as GestureResponderEvent;
  const refused = refusesTouch(event);
  noteTouch(event);
  return !refused;
}

beforeAll(() => void jest.useFakeTimers());
afterEach(() => void jest.advanceTimersByTime(1_000));

test('for a moment after a sheet has come up, changed or gone by itself, nothing can be pressed', async () => {
  const { rerender, unmount } = await render(<Sheet shown={false} />);
  expect(touch(100, 100)).toBe(true);
  await later(1_000);

  const changes = [
    () => rerender(<Sheet shown="search" />),
    () => rerender(<Sheet shown="driver" />),
    () => rerender(<Sheet shown={false} />),
    () => rerender(<Sheet shown />),
    () => unmount(),
  ];
  for (const change of changes) {
    await change();
    await later(300);
    expect(touch(100, 100)).toBe(false);
    await later(60);
    expect(touch(100, 100)).toBe(true);
    await later(1_000);
  }
});

test('a double tap on what closes a sheet does not reach what lay below, but another button can be pressed at once', async () => {
  for (const pauseMs of [50, 150, 400]) {
    const { rerender, unmount } = await render(<Sheet shown />);
    await later(1_000);
    expect(touch(250, 680)).toBe(true);
    await later(20);
    await rerender(<Sheet shown={false} />);
    await later(pauseMs);
    expect([touch(265, 710), touch(250, 680), touch(80, 680)]).toEqual([false, false, true]);
    await later(1_000);
    await unmount();
  }
});

test('a sheet that comes up late is not answered by the next impatient tap', async () => {
  const { rerender } = await render(<Sheet shown={false} />);
  touch(250, 680);
  await later(430);
  await rerender(<Sheet shown />);
  await later(300);
  expect(touch(250, 680)).toBe(false);
  await later(200);
  expect(touch(250, 680)).toBe(true);
});

test('an offer that comes while the driver taps cannot be pressed by chance', async () => {
  touch(40, 60);
  pausePresses(true);
  await later(300);
  expect(touch(250, 680)).toBe(false);
  await later(60);
  expect(touch(250, 680)).toBe(true);
});

test('who presses the way back twice leaves two pages; a question it opens is not answered', async () => {
  for (const page of [1, 2]) {
    expect([page, touch(24, 40)]).toEqual([page, true]);
    noteWayBack();
    pausePressesOfPage();
    await later(150);
  }
  touch(24, 40);
  noteWayBack();
  await render(<Sheet shown />);
  await later(150);
  expect(touch(24, 40)).toBe(false);
});

test('a tap made before the screen showed what has changed is refused however late the phone hands it over', async () => {
  touch(250, 680);
  pausePresses();
  const madeAt = performance.now() + 200;
  await later(900); // the screen hangs
  expect(touch(250, 680, madeAt)).toBe(false);
  expect(touch(250, 680)).toBe(true);
});

test.each([undefined, Number.NaN, 0, -1, Date.UTC(2026, 0, 1)])(
  'a touch with the time %s counts as made now',
  async (time) => {
    await later(60_000);
    const refuses = () =>
      refusesTouch({ nativeEvent: { changedTouches: [{ pageX: 0, pageY: 0 }], timestamp: time } } as never);
    pausePresses(true);
    expect(refuses()).toBe(true);
    await later(PRESS_PAUSE_MS);
    expect(refuses()).toBe(false);
  },
);

test('where nothing has changed, every tap counts', () => {
  expect([touch(50, 50), touch(50, 50), touch(50, 50)]).toEqual([true, true, true]);
});
