import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { GestureResponderEvent } from 'react-native';
import { noteTouch, pausePresses } from '@/platform/pressPause';
import { AppSwitch } from './AppSwitch';

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test('the second half of a double tap turns no switch that the first one has brought up', async () => {
  const onValueChange = jest.fn<(value: boolean) => void>();
  await render(<AppSwitch aria-label="Giao hàng" value onValueChange={onValueChange} />);
  const touch = () =>
    noteTouch({ nativeEvent: { changedTouches: [{ pageX: 300, pageY: 100 }] } } as unknown as GestureResponderEvent);
  /** The phone's switch does so by itself, whatever the app's root says of the touch. */
  const turns = async () => {
    onValueChange.mockClear();
    await fireEvent(screen.getByLabelText('Giao hàng'), 'valueChange', false);
    return onValueChange.mock.calls.length === 1;
  };

  touch();
  pausePresses();
  jest.advanceTimersByTime(200);
  touch();
  expect(await turns()).toBe(false);
  jest.advanceTimersByTime(400);
  touch();
  expect(await turns()).toBe(true);

  pausePresses(true);
  touch();
  jest.advanceTimersByTime(2_000);
  expect(await turns()).toBe(true); // by a screen reader: that touches nothing
});
