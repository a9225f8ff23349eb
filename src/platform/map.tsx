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

/** Angles in degrees; zoom counts in a world of 512 px. */
export interface CameraView {
  center: LngLat;
  zoom: number;
  bearing: number;
  pitch: number;
  bounds: [west: number, south: number, east: number, north: number];
}

export interface CameraMove {
  center: LngLat;
  zoom?: number; // absent = unchanged, like bearing and pitch
  bearing?: number;
  pitch?: number;
  padding?: { top: number; bottom: number }; // absent = 0
  duration?: number; // ms, absent = at once
}

export interface MapHandle {
  /** `false`: there is no camera yet, and nothing moved. */
  moveCamera(move: CameraMove): boolean;
  /** Where a point lies in the map's box. */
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
  /** Fingers can neither turn nor tilt the map. Settled when the map is mounted. */
  keepsNorthUp?: boolean;
  onLoaded: () => void;
  onFrame: () => void;
  onFullyDrawn?: () => void;
  onFailed: () => void;
  onMoveStart?: (byUser: boolean) => void;
  /** Once, 100 ms after the camera has come to rest. */
  onMoveEnd?: (view: CameraView, byUser: boolean) => void;
  onPress?: () => void;
  onTouch?: (touch: MapTouch) => void;
  children?: ReactNode;
}

export interface MapMarkerHandle {
  /** For a marker that glides: the marker itself moves, and React draws nothing. `at` should then keep its first value. */
  moveTo(point: LngLat): void;
}

export interface MapMarkerProps {
  ref?: Ref<MapMarkerHandle>;
  id: string;
  at: LngLat;
  /** The fraction of the marker's box that stands on the point: (0.5, 1) is the tip of a pin. */
  anchor: { x: number; y: number };
  /** The one part that takes taps; all others reach the map. */
  button?: MapMarkerButton;
  children: ReactElement;
}

/** Where in the marker's box its button is drawn. It belongs to the children too, for whoever does not tap. */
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
  size?: { width: number; height: number }; // absent until it is measured
}

/** What a marker asks of its map. */
interface MarkerGround {
  /** All that stand on the map, the lowest first. */
  markers: Set<{ readonly current: PlacedMarker }>;
  press(): void;
  project(point: LngLat): Promise<[x: number, y: number]>;
}
const GroundContext = createContext<MarkerGround | null>(null);

/** A map that fills its parent. A new `key` makes a fresh one, with its markers and lines. */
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
      camera.current.setStop({ ...target, padding: sides, duration, easing }).catch(() => undefined); // the map is gone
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
          progress.current.hasCamera = true; // before the style, the camera drops every move in silence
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
 * The package gives a tap to the first marker whose box holds it, empty corners included, and nothing drawn in a box ever
 * feels one. What was tapped may be the button of another marker, or the map.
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

  // The package knows nine named anchors; the measured size turns any other into an offset.
  return (
    <Marker
      ref={marker}
      id={id}
      lngLat={at}
      anchor="top-left"
      offset={size ? [-size.width * anchor.x, -size.height * anchor.y] : [0, 0]}
      onPress={(event) => {
        event.stopPropagation();
        if (ground) tapMarkers(ground, event.nativeEvent.point).catch(() => undefined); // the map is gone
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
