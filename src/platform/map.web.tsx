/*
 * Draws the map in a browser, with the props and the handle of the phone version. `MapCanvas`
 * opens the map in an effect and keeps it in state, from where the context gives it to markers and
 * lines; until then they get null and draw nothing. Map events read their callbacks through
 * `latest` at the moment they happen. Markers are ordinary elements in a layer above the map,
 * shifted by a CSS transform whenever the map calls the function they gave to `follow`.
 */
import {
  createContext,
  type ReactElement,
  useCallback,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { View } from 'react-native';
import { type OpenMap, openMap } from './browserMap/openMap';
import { watchTouches } from './browserMap/touches';
import { createCameraRest } from './cameraRest';
import type { CameraView, MapCanvasProps, MapLineProps, MapMarkerProps } from './map';
import { useLatest } from './useLatest';

const MapContext = createContext<OpenMap | null>(null);

export function MapCanvas(props: MapCanvasProps): ReactElement {
  const latest = useLatest(props);
  const box = useRef<HTMLDivElement>(null);
  const ground = useRef<HTMLDivElement>(null);
  const [map, setMap] = useState<OpenMap | null>(null);

  // Style, camera and `keepsNorthUp` are read here, when the map is opened. Of later values, only
  // a changed style reaches the map, through `useStyleChange`.
  useEffect(() => {
    const container = ground.current;
    if (!container) return;
    const rest = createCameraRest<CameraView>((view, byUser) => latest.current.onMoveEnd?.(view, byUser));
    const opened = openMap({
      container,
      style: latest.current.mapStyle,
      camera: latest.current.initialCamera,
      keepsNorthUp: latest.current.keepsNorthUp ?? false,
      on: {
        loaded: () => latest.current.onLoaded(),
        frame: () => latest.current.onFrame(),
        fullyDrawn: () => latest.current.onFullyDrawn?.(),
        failed: () => latest.current.onFailed(),
        press: () => latest.current.onPress?.(),
        moved: () => undefined,
        moveStart(byUser) {
          rest.moving(byUser);
          latest.current.onMoveStart?.(byUser);
        },
        // Uses `opened`, which has no value before `openMap` returns, so this must not be called
        // during that call.
        moveEnd(byUser) {
          rest.moving(byUser);
          rest.standing(opened.view());
        },
      },
    });
    setMap(opened);
    return () => {
      // A move that ended just before must not be reported once the map is gone.
      rest.cancel();
      opened.remove();
    };
  }, [latest]);

  useEffect(() => {
    if (box.current) return watchTouches(box.current, (touch) => latest.current.onTouch?.(touch));
  }, [latest]);

  useStyleChange(map, props.mapStyle);

  useImperativeHandle(
    props.ref,
    () => ({
      moveCamera(move) {
        map?.move(move);
        return map !== null;
      },
      async project(point) {
        if (!map) throw new Error('The map is not there yet.');
        return map.project(point);
      },
    }),
    [map],
  );

  return (
    <div ref={box} style={{ ...fill, overflow: 'hidden' }}>
      <div ref={ground} style={fill} />
      <div style={{ ...fill, pointerEvents: 'none' }}>
        <MapContext value={map}>{props.children}</MapContext>
      </div>
    </div>
  );
}

/** Ignores a new object with an equal style: setting it would make the map blank for a moment. */
function useStyleChange(map: OpenMap | null, style: object) {
  const drawn = useRef(style);
  useEffect(() => {
    // Without a map, `drawn` stays as it is, so a style that changed in the meantime is still
    // noticed when the map arrives.
    if (!map || style === drawn.current) return;
    const changed = JSON.stringify(style) !== JSON.stringify(drawn.current);
    // Remembered even if the content is equal, so that the next run with this object ends at the
    // quick comparison above.
    drawn.current = style;
    if (changed) map.setStyle(style);
  }, [map, style]);
}

export function MapMarker({ ref, at, anchor, button, children }: MapMarkerProps): ReactElement {
  const map = useContext(MapContext);
  const box = useRef<HTMLDivElement>(null);
  // The current place, which `moveTo` can change without a render. `place` reads it each time the
  // map moves, so the marker does not jump back to `at`.
  const point = useRef(at);
  // As numbers, because a new array with equal coordinates would otherwise run the effects again
  // and undo a `moveTo`.
  const [longitude, latitude] = at;

  const place = useCallback(
    (resting: boolean) => {
      if (!map || !box.current) return;
      const [x, y] = map.project(point.current);
      // Whole pixels keep a resting marker sharp. While the map moves, they would make the marker shake.
      const [left, top] = resting ? [Math.round(x), Math.round(y)] : [x, y];
      // Percentages refer to the marker's own size, so nothing is measured: the anchor (0.5, 1)
      // gives -50% and -100%, which puts the middle of the lower edge on the point.
      const shift = `translate(${-100 * anchor.x}%, ${-100 * anchor.y}%)`;
      box.current.style.transform = `translate(${left}px, ${top}px) ${shift}`;
    },
    [map, anchor.x, anchor.y],
  );
  // Must stand before the effect that calls `place`: effects run in this order, and `place` would
  // use the old point.
  useLayoutEffect(() => {
    point.current = [longitude, latitude];
  }, [longitude, latitude]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the marker must move when its point changes
  useLayoutEffect(() => {
    place(true);
    return map?.follow(place);
  }, [map, place, longitude, latitude]);
  useImperativeHandle(
    ref,
    () => ({
      moveTo(next) {
        point.current = next;
        place(false);
      },
    }),
    [place],
  );

  return (
    <div ref={box} style={{ ...marker, visibility: map ? 'visible' : 'hidden' }}>
      <View pointerEvents={button ? 'box-none' : 'none'}>{children}</View>
    </div>
  );
}

export function MapLine({ id, points, layers }: MapLineProps): null {
  const map = useContext(MapContext);
  useEffect(() => map?.setLine(id, { points, layers }), [map, id, points, layers]);
  // Separate from `setLine`, so that new points or layers update the line without removing it
  // first. It goes only with the component, or when the map or the id changes.
  useEffect(() => () => map?.removeLine(id), [map, id]);
  return null;
}

const fill = { position: 'absolute', inset: 0 } as const;
const marker = { position: 'absolute', left: 0, top: 0, width: 'max-content', willChange: 'transform' } as const;
