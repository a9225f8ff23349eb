import {
  Camera,
  type CameraRef,
  GeoJSONSource,
  Layer,
  type MapRef,
  Marker,
  type MarkerRef,
  Map as NativeMap,
} from '@maplibre/maplibre-react-native';
import {
  createContext,
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { createCameraRest } from './cameraRest';
import { lineData } from './mapData';
import { useLatest } from './useLatest';

export type LngLat = [longitude: number, latitude: number];

/** Angles are in degrees. At zoom 0 the world is 512 px wide. */
export interface CameraView {
  center: LngLat;
  zoom: number;
  bearing: number;
  pitch: number;
  bounds: [west: number, south: number, east: number, north: number];
}

export interface CameraMove {
  center: LngLat;
  zoom?: number; // Undefined: unchanged, like bearing and pitch.
  bearing?: number;
  pitch?: number;
  padding?: { top: number; bottom: number }; // absent = 0
  duration?: number; // ms, absent = at once
}

export interface MapHandle {
  /** Returns `false` if the camera is not ready, and nothing has moved. */
  moveCamera(move: CameraMove): boolean;
  /** The position of a point in the map's box. */
  project(point: LngLat): Promise<[x: number, y: number]>;
}

export interface MapTouch {
  phase: 'start' | 'move' | 'end' | 'cancel';
  x: number; // page coordinates
  y: number;
  fingers: number;
}

export interface MapCanvasProps {
  ref: Ref<MapHandle>;
  mapStyle: object;
  initialCamera: { center: LngLat; zoom: number };
  /** Whether fingers can neither turn nor tilt the map. Only the value at the first render counts. */
  keepsNorthUp?: boolean;
  onLoaded: () => void;
  onFrame: () => void;
  onFullyDrawn?: () => void;
  onFailed: () => void;
  onMoveStart?: (byUser: boolean) => void;
  /** Called once the camera has stood still for 100 ms. */
  onMoveEnd?: (view: CameraView, byUser: boolean) => void;
  onPress?: () => void;
  onTouch?: (touch: MapTouch) => void;
  children?: ReactNode;
}

export interface MapMarkerHandle {
  /** Moves the marker without a render, for smooth movements. `at` should then keep its first value. */
  moveTo(point: LngLat): void;
}

export interface MapMarkerProps {
  ref?: Ref<MapMarkerHandle>;
  id: string;
  at: LngLat;
  /** The part of the marker's box that lies on the point: (0.5, 1) is the tip of a pin. */
  anchor: { x: number; y: number };
  /** The only part that takes taps. Taps on other parts reach the map. */
  button?: MapMarkerButton;
  children: ReactElement;
}

/** Where the button lies in the marker's box. It must also be among the children, for screen readers. */
export interface MapMarkerButton {
  left: number;
  top: number;
  width: number;
  height: number;
  onPress: () => void;
}

export interface MapLineProps {
  id: string;
  points: LngLat[];
  layers: MapLineLayer[]; // first = lowest
}

export interface MapLineLayer {
  id: string;
  color: string;
  width: number | unknown[]; // px, or an expression of the zoom
  opacity?: number;
}

interface PlacedMarker extends Pick<MapMarkerProps, 'at' | 'anchor' | 'button'> {
  size?: { width: number; height: number }; // Undefined until the size is measured.
}

/** What markers need from their map. */
interface MarkerGround {
  /** All markers on the map, the lowest first. */
  markers: Set<{ readonly current: PlacedMarker }>;
  press(): void;
  project(point: LngLat): Promise<[x: number, y: number]>;
}
const GroundContext = createContext<MarkerGround | null>(null);

/** A map that fills its parent. A new `key` creates a new map, with its markers and lines. */
export function MapCanvas(props: MapCanvasProps): ReactElement {
  const map = useRef<MapRef>(null);
  const camera = useRef<CameraRef>(null);
  const progress = useRef({ hasCamera: false, loaded: false });
  const latest = useLatest(props);
  const [rest] = useState(() =>
    createCameraRest<CameraView>((view, byUser) => latest.current.onMoveEnd?.(view, byUser)),
  );
  const [ground] = useState<MarkerGround>(() => ({
    markers: new Set(),
    press: () => latest.current.onPress?.(),
    async project(point) {
      if (!map.current) throw new Error('The map is not there yet.');
      return map.current.project(point);
    },
  }));
  const mapStyle = useMemo(() => JSON.stringify(props.mapStyle), [props.mapStyle]);
  useEffect(() => () => rest.cancel(), [rest]);

  useImperativeHandle(props.ref, () => ({
    moveCamera({ padding, duration = 0, ...target }) {
      if (!progress.current.hasCamera || !camera.current) return false;
      const sides = { top: padding?.top ?? 0, bottom: padding?.bottom ?? 0, left: 0, right: 0 };
      const easing = duration > 0 ? 'ease' : undefined;
      // Fails if the map has been removed.
      camera.current.setStop({ ...target, padding: sides, duration, easing }).catch(() => undefined);
      return true;
    },
    project: ground.project,
  }));

  const touch = (phase: MapTouch['phase']) => (event: GestureResponderEvent) => {
    const { pageX, pageY, touches } = event.nativeEvent;
    latest.current.onTouch?.({ phase, x: pageX, y: pageY, fingers: touches.length });
  };

  return (
    <View
      style={StyleSheet.absoluteFill}
      onTouchStart={touch('start')}
      onTouchMove={touch('move')}
      onTouchEnd={touch('end')}
      onTouchCancel={touch('cancel')}
    >
      <NativeMap
        ref={map}
        mapStyle={mapStyle}
        logo={false}
        attribution={false}
        compass={false}
        touchRotate={!props.keepsNorthUp}
        touchPitch={!props.keepsNorthUp}
        onPress={ground.press}
        onDidFinishLoadingStyle={() => {
          // Before the first style is loaded, the camera ignores moves without an error.
          progress.current.hasCamera = true;
        }}
        onDidFinishLoadingMap={() => {
          progress.current.loaded = true;
          props.onLoaded();
        }}
        onDidFailLoadingMap={() => {
          if (!progress.current.loaded) props.onFailed();
        }}
        onDidFinishRenderingFrame={props.onFrame}
        onDidFinishRenderingFrameFully={() => {
          props.onFrame();
          props.onFullyDrawn?.();
        }}
        onRegionWillChange={({ nativeEvent }) => {
          rest.moving(nativeEvent.userInteraction);
          props.onMoveStart?.(nativeEvent.userInteraction);
        }}
        onRegionDidChange={({ nativeEvent }) => {
          const { center, zoom, bearing, pitch, bounds } = nativeEvent;
          rest.moving(nativeEvent.userInteraction);
          rest.standing({ center, zoom, bearing, pitch, bounds });
        }}
      >
        <Camera ref={camera} initialViewState={props.initialCamera} />
        <GroundContext value={ground}>{props.children}</GroundContext>
      </NativeMap>
    </View>
  );
}

/**
 * The package gives a tap to the first marker whose box contains it, even in an empty corner, and never to the views
 * inside the box. So this finds out what was really tapped: the button of any marker, or the map.
 */
async function tapMarkers({ markers, press, project }: MarkerGround, [x, y]: readonly [number, number]): Promise<void> {
  for (const { current: marker } of [...markers].reverse()) {
    const { at, anchor, button, size } = marker;
    if (!button || !size) continue;
    const [pointX, pointY] = await project(at);
    const right = x - pointX + size.width * anchor.x - button.left;
    const down = y - pointY + size.height * anchor.y - button.top;
    if (right >= 0 && right <= button.width && down >= 0 && down <= button.height) return button.onPress();
  }
  press();
}

export function MapMarker({ ref, id, at, anchor, button, children }: MapMarkerProps): ReactElement {
  const ground = useContext(GroundContext);
  const marker = useRef<MarkerRef>(null);
  const [size, setSize] = useState<PlacedMarker['size']>();
  const placed = useLatest<PlacedMarker>({ at, anchor, button, size });
  useEffect(() => {
    ground?.markers.add(placed);
    return () => void ground?.markers.delete(placed);
  }, [ground, placed]);
  useImperativeHandle(
    ref,
    () => ({ moveTo: (lngLat) => marker.current?.getAnimatableRef()?.setNativeProps({ lngLat }) }),
    [],
  );

  // The package knows only nine anchors. Others need an offset, which is computed from the measured size.
  return (
    <Marker
      ref={marker}
      id={id}
      lngLat={at}
      anchor="top-left"
      offset={size ? [-size.width * anchor.x, -size.height * anchor.y] : [0, 0]}
      onPress={(event) => {
        event.stopPropagation();
        // Fails if the map has been removed.
        if (ground) tapMarkers(ground, event.nativeEvent.point).catch(() => undefined);
      }}
    >
      <View
        pointerEvents="none"
        style={size ? null : styles.unmeasured}
        onLayout={({ nativeEvent }) => {
          const { width, height } = nativeEvent.layout;
          setSize((before) => (before?.width === width && before.height === height ? before : { width, height }));
        }}
      >
        {children}
      </View>
    </Marker>
  );
}

export function MapLine({ id, points, layers }: MapLineProps): ReactElement | null {
  const data = useMemo(() => lineData(points), [points]);
  return (
    <GeoJSONSource id={id} data={data}>
      {layers.map((layer) => (
        <Layer
          key={layer.id}
          id={layer.id}
          type="line"
          layout={{ 'line-cap': 'round', 'line-join': 'round' }}
          paint={{
            'line-color': layer.color,
            'line-width': layer.width as number,
            'line-opacity': layer.opacity ?? 1,
          }}
        />
      ))}
    </GeoJSONSource>
  );
}

const styles = StyleSheet.create({ unmeasured: { opacity: 0 } });
