/*
 * Replaces the map with plain views that tests find by their `testID`. Test events come in through
 * the callbacks of the props, while moves of the camera and of markers go out through the refs
 * into the test device's records.
 */
import { type ReactElement, useEffect, useImperativeHandle } from 'react';
import { View } from 'react-native';
import type { MapCanvasProps, MapLineProps, MapMarkerProps } from './map';
import { onTestEvent, record } from './testDevice';
import { useLatest } from './useLatest';

/** Draws only its markers. It is loaded at once, and moves are only recorded. */
export function MapCanvas(props: MapCanvasProps): ReactElement {
  const latest = useLatest(props);
  // Subscribes once and reads `latest.current` at each event, so new callbacks need no new
  // subscription.
  useEffect(() => {
    latest.current.onLoaded();
    latest.current.onFrame();
    latest.current.onFullyDrawn?.();
    const stops = [
      onTestEvent('mapPressed', () => latest.current.onPress?.()),
      onTestEvent('mapTouched', (touch) => latest.current.onTouch?.(touch)),
      onTestEvent('mapMoved', ({ view, byUser }) => {
        // One test event plays a whole move, its start and its end.
        latest.current.onMoveStart?.(byUser);
        latest.current.onMoveEnd?.(view, byUser);
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [latest]);
  useImperativeHandle(
    props.ref,
    () => ({
      moveCamera(move) {
        record('cameraMoves', move);
        return true;
      },
      // Every point lands in the corner, so screen positions mean nothing here.
      project: async () => [0, 0],
    }),
    [],
  );
  return <View testID="map">{props.children}</View>;
}

export function MapMarker({ ref, id, button, children }: MapMarkerProps): ReactElement {
  useImperativeHandle(ref, () => ({ moveTo: (point) => record('markerMoves', point) }), []);
  // A button's children take presses, but its own box does not; other markers let every touch
  // through.
  return (
    <View testID={`marker-${id}`} pointerEvents={button ? 'box-none' : 'none'}>
      {children}
    </View>
  );
}

export function MapLine({ id }: MapLineProps): ReactElement {
  return <View testID={`line-${id}`} />;
}
