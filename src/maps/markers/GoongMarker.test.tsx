/*
 * Checks map markers the way a user meets them. The first test presses and reads a pin's address
 * while the props of one mounted marker change. The second runs a vehicle's glide on fake timers
 * and reads the positions that reached the map from the records of `testDevice`.
 */
import { expect, jest, test } from '@jest/globals';
import { act, render, screen, userEvent } from '@testing-library/react-native';
import { Profiler } from 'react';
import { Text } from 'react-native';
import * as motion from '@/platform/reduceMotion';
import { testDevice } from '@/platform/testDevice';
import { GoongDriverMarker } from './GoongDriverMarker';
import { GoongMarker } from './GoongMarker';

const market = { lat: 10.7725, lng: 106.698 };

test('the address beside a pin can be pressed where the screen lets it be changed', async () => {
  const onLabelPress = jest.fn();
  const pin = { id: 'a', coordinate: market, kind: 'dropoff', label: '12 Lê Lợi' } as const;
  const { rerender } = await render(<GoongMarker {...pin} onLabelPress={onLabelPress} />);
  await userEvent.press(screen.getByRole('button', { name: 'Sửa điểm đến: 12 Lê Lợi' }));
  expect(onLabelPress).toHaveBeenCalledTimes(1);

  await rerender(<GoongMarker {...pin} />);
  expect(screen.getByText('12 Lê Lợi')).toBeTruthy();
  expect(screen.queryByRole('button')).toBeNull();

  // The caller's own drawing takes the place of the whole pin, so the address goes too, even with
  // a handler.
  await rerender(
    <GoongMarker {...pin} onLabelPress={onLabelPress}>
      <Text>của riêng</Text>
    </GoongMarker>,
  );
  expect(screen.queryByText('12 Lê Lợi')).toBeNull();
});

test('a vehicle glides to its newest position without React renders; if that is far away, it jumps', async () => {
  jest.useFakeTimers();
  jest.spyOn(motion, 'useReduceMotion').mockReturnValue(false);
  const onRender = jest.fn();
  const vehicleAt = (lat: number) => (
    <Profiler id="vehicle" onRender={onRender}>
      <GoongDriverMarker id="driver" coordinate={{ ...market, lat }} />
    </Profiler>
  );
  const moves = () => testDevice.records('markerMoves').map(([, lat]) => lat);
  const { rerender } = await render(vehicleAt(10.77));
  await rerender(vehicleAt(10.771));
  // The renders so far came from new props. The count starts again here, so that it covers the
  // glide alone.
  onRender.mockClear();
  await act(async () => jest.advanceTimersByTime(500));
  expect(moves().length).toBeGreaterThan(20);
  // Halfway through the glide: 10.77 + 0.001 / 2 = 10.7705.
  expect(moves().at(-1)).toBeCloseTo(10.7705, 4);
  await act(async () => jest.advanceTimersByTime(600));
  expect(moves().at(-1)).toBeCloseTo(10.771, 8);
  expect(onRender).not.toHaveBeenCalled();

  testDevice.reset();
  // No timer is advanced after this render, so the jump must be recorded at once and as a single
  // move.
  await rerender(vehicleAt(10.8));
  expect(moves()).toEqual([expect.closeTo(10.8, 8)]);
});
