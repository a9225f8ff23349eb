import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import { noteTouch, refusesTouch, usePressPause } from './pressPause';

const Sheet = ({ shown }: { shown: string | boolean }) => {
  usePressPause(shown);
  return null;
};
const later = (ms: number) => act(async () => jest.advanceTimersByTime(ms));
/** A finger comes down here. Answers whether it can press something. */
function touch(pageX: number, pageY: number): boolean {
  const event = { nativeEvent: { changedTouches: [{ pageX, pageY }] } } as unknown as GestureResponderEvent;
  const refused = refusesTouch(event);
  noteTouch(event);
  return !refused;
}

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('for a moment after a sheet has come up, changed or gone, nothing can be pressed', async () => {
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

test('a slow double tap on what closes a sheet does not reach what lay below, but another button can be pressed', async () => {
  const { rerender } = await render(<Sheet shown />);
  await later(1_000);
  expect(touch(250, 680)).toBe(true);
  await later(20);
  await rerender(<Sheet shown={false} />);
  await later(400);
  expect([touch(255, 690), touch(250, 680)]).toEqual([false, false]);
  expect(touch(80, 680)).toBe(true);
  await later(200);
  expect(touch(250, 680)).toBe(true);
});

test('where nothing has changed, every tap counts', () => {
  expect([touch(50, 50), touch(50, 50), touch(50, 50)]).toEqual([true, true, true]);
});
