/*
 * Tests the phone map against a mocked MapLibre package. `showMap` renders a canvas with two
 * markers on the same place and returns its handle, its native elements and a log of the
 * callbacks. The tests then fire the package's events themselves and check the log, the props or
 * the recorded camera stops. `mockMoves` is shared and not emptied between tests, so the exact
 * comparison in the first test needs that no earlier one has moved the camera.
 */
import { expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { createRef } from 'react';
import { Text, View } from 'react-native';

/**
 * Jest lifts `jest.mock` above these constants, and its Babel plugin lets the factory use such
 * outer variables only if their names begin with `mock`.
 */
const mockPoint = [200, 300] as const; // The map shows every point at this pixel.
const mockMoves: object[] = [];
jest.mock('@maplibre/maplibre-react-native', () => {
  const { useImperativeHandle } = jest.requireActual<typeof import('react')>('react');
  const { View: Box } = jest.requireActual<typeof import('react-native')>('react-native');
  const Camera = ({ ref }: { ref: React.Ref<object> }) => {
    // Must return a promise, because `moveCamera` calls `catch` on the result.
    useImperativeHandle(ref, () => ({ setStop: async (stop: object) => void mockMoves.push(stop) }));
    return null;
  };
  const NativeMap = ({ ref, ...props }: { ref: React.Ref<object> }) => {
    useImperativeHandle(ref, () => ({ project: async () => mockPoint }));
    return <Box testID="native-map" {...props} />;
  };
  const Marker = (props: object) => <Box testID="native-marker" {...props} />;
  return { Camera, Map: NativeMap, Marker, GeoJSONSource: Box, Layer: Box };
});

import { MapCanvas, type MapHandle, MapMarker } from './map.tsx';

async function showMap(options: { keepsNorthUp?: boolean } = {}) {
  const map = createRef<MapHandle>();
  const heard: string[] = [];
  const button = { left: 40, top: 0, width: 80, height: 40, onPress: () => heard.push('button') };
  await render(
    <MapCanvas
      ref={map}
      mapStyle={{ version: 8 }}
      initialCamera={{ center: [106.7, 10.77], zoom: 14 }}
      onLoaded={() => heard.push('loaded')}
      onFrame={() => undefined}
      onFailed={() => heard.push('failed')}
      onPress={() => heard.push('press')}
      {...options}
    >
      <MapMarker id="pickup" at={[106.7, 10.77]} anchor={{ x: 0.5, y: 1 }}>
        <Text>Điểm đón</Text>
      </MapMarker>
      <MapMarker id="dropoff" at={[106.7, 10.77]} anchor={{ x: 0.25, y: 1 }} button={button}>
        <View testID="label">
          <Text>12 Nguyễn Huệ</Text>
        </View>
      </MapMarker>
    </MapCanvas>,
  );
  const [pickup, dropoff] = screen.getAllByTestId('native-marker');
  return { map, heard, native: screen.getByTestId('native-map'), pickup, dropoff };
}

test('the camera accepts moves once the first style is loaded, and each move sets its own padding', async () => {
  const { map, native } = await showMap();
  // Refused, so this move must not appear in `mockMoves` below.
  expect(map.current?.moveCamera({ center: [106.7, 10.78] })).toBe(false);
  await fireEvent(native, 'didFinishLoadingStyle');
  expect(map.current?.moveCamera({ center: [106.7, 10.78], zoom: 17, duration: 300 })).toBe(true);
  const noPadding = { top: 0, bottom: 0, left: 0, right: 0 };
  expect(mockMoves).toEqual([{ center: [106.7, 10.78], zoom: 17, padding: noPadding, duration: 300, easing: 'ease' }]);
});

test('two fingers can turn and tilt the map, unless a fixed pin would then mark another place', async () => {
  expect((await showMap()).native.props).toMatchObject({ touchRotate: true, touchPitch: true });
  await screen.unmount();
  expect((await showMap({ keepsNorthUp: true })).native.props).toMatchObject({ touchRotate: false, touchPitch: false });
});

test('if a tile fails after the map has loaded, the map does not count as failed', async () => {
  const { heard, native } = await showMap();
  // Only this first failure is reported: `didFinishLoadingMap` then marks the map as loaded, which
  // silences the second.
  await fireEvent(native, 'didFailLoadingMap');
  await fireEvent(native, 'didFinishLoadingMap');
  await fireEvent(native, 'didFailLoadingMap');
  expect(heard).toEqual(['failed', 'loaded']);
});

test("a marker's anchor lies on its point; taps beside its button press the map", async () => {
  const { heard, pickup, dropoff } = await showMap();
  const label = screen.getByTestId('label');
  // No real layout happens here, so the size is handed to the view that `MapMarker` puts around
  // its child. Without a size, `tapMarkers` would skip this marker and its button. The offset
  // becomes -120 * 0.25 = -30 and -40 * 1 = -40.
  await act(async () => label.parent?.props.onLayout({ nativeEvent: { layout: { width: 120, height: 40 } } }));
  expect(screen.getAllByTestId('native-marker')[1].props.offset).toEqual([-30, -40]);

  const stopPropagation = jest.fn();
  // Distances from the common point. The label's box begins 30 px left of it and the button 40 px
  // further right, so x = 0 gives 0 + 30 - 40 = -10, beside the button, while 20 gives 10 and 85
  // gives 75, both within its width of 80.
  const tap = (x: number, y: number, marker = dropoff) =>
    fireEvent(marker, 'press', { stopPropagation, nativeEvent: { point: [mockPoint[0] + x, mockPoint[1] + y] } });
  await tap(0, -5); // The tip of the pin.
  await tap(20, -20);
  await tap(85, -20);
  await tap(20, -20, pickup); // The box of this marker lies below the label.
  await tap(0, -5, pickup);
  expect(heard).toEqual(['press', 'button', 'button', 'button', 'press']);
  // Also stopped when the tap ends as a press, or the map's own `onPress` could report it a second
  // time.
  expect(stopPropagation).toHaveBeenCalledTimes(5);
});
