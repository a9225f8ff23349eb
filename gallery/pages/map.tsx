/*
 * Puts a map with a route, two fixed markers and a movable car above a panel of buttons and
 * readouts. The buttons either move the camera through the map's ref or change state that moves
 * the car, remounts the map or hides it. The map answers through callbacks, which fill the event
 * list, the last camera view and the last touch. That state lives in MapPage, outside the map, so
 * the readouts survive when the map is replaced or hidden.
 */
import { useMemo, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import {
  type CameraView,
  type LngLat,
  MapCanvas,
  type MapHandle,
  MapLine,
  MapMarker,
  type MapTouch,
} from '@/platform/map';
import { CITY } from '../cityStyle';

/**
 * Positions are written longitude first, then latitude. Swapping the two would put the point
 * somewhere else entirely.
 */
const BEN_THANH: LngLat = [106.69805, 10.77253];
const OPERA: LngLat = [106.70323, 10.77668];
const ROUTE: LngLat[] = [BEN_THANH, [106.7009, 10.7745], [106.70225, 10.77555], OPERA];

/** The map of `platform` alone, without the apps' own map around it. */
export default function MapPage() {
  const map = useRef<MapHandle>(null);
  // Used as the key of MapCanvas. A new number makes React unmount the old map and mount a fresh
  // one, which starts again from initialCamera.
  const [generation, setGeneration] = useState(0);
  const [shown, setShown] = useState(true);
  // Share of the route the car has covered, from 0 up to but not including 1.
  const [driver, setDriver] = useState(0);
  const [events, setEvents] = useState<string[]>([]);
  const [view, setView] = useState<CameraView>();
  const [touch, setTouch] = useState<MapTouch>();
  // Puts the newest event first and keeps five, so a sixth event drops the oldest. The updater
  // form keeps events that arrive before the next render.
  const note = (event: string) => setEvents((before) => [event, ...before].slice(0, 5));
  // Keeps the same coordinate array while driver is unchanged, so renders caused by events or
  // touches do not hand the car marker a new position object.
  const car = useMemo(() => pointOnRoute(driver), [driver]);
  // The marker's button and the Pressable drawn inside it share this onPress, so a press through
  // either one is logged as "label".
  const label = { left: 0, top: 0, width: 150, height: 34, onPress: () => note('label') };

  // The titles serve as React keys, so they must differ from one another. While the map is hidden
  // its ref is null, and the optional chaining turns the three camera buttons into no-ops. Adding
  // 0.1 and taking the remainder of 1 sends the car back towards the start after the last leg:
  // 0.95 would go to about 0.05.
  const buttons: [title: string, press: () => void][] = [
    ['Bến Thành', () => map.current?.moveCamera({ center: BEN_THANH, zoom: 16, bearing: 0, pitch: 0, duration: 400 })],
    ['Dẫn đường', () => map.current?.moveCamera(navigation)],
    ['Ngay', () => map.current?.moveCamera({ center: OPERA, zoom: 15, bearing: 0, pitch: 0 })],
    ['Xe chạy', () => setDriver((driver + 0.1) % 1)],
    ['Bản đồ mới', () => setGeneration(generation + 1)],
    [shown ? 'Ẩn' : 'Hiện', () => setShown(!shown)],
  ];

  return (
    <View style={styles.page}>
      <View style={styles.map}>
        {shown && (
          <MapCanvas
            key={generation}
            ref={map}
            mapStyle={CITY}
            initialCamera={{ center: [106.7006, 10.7746], zoom: 14.5 }}
            onLoaded={() => note('loaded')}
            onFrame={() => undefined}
            onFailed={() => note('failed')}
            onPress={() => note('press')}
            onMoveStart={(byUser) => note(byUser ? 'start by user' : 'start by code')}
            onMoveEnd={(next, byUser) => {
              // Holds the camera reported when a move ends. Before the first such report view is
              // undefined and its text stays empty.
              setView(next);
              note(byUser ? 'end by user' : 'end by code');
            }}
            onTouch={setTouch}
          >
            <MapLine id="route" points={ROUTE} layers={ROUTE_LAYERS} />
            <MapMarker id="from" at={BEN_THANH} anchor={{ x: 0.5, y: 1 }}>
              <View style={styles.pin} />
            </MapMarker>
            <MapMarker id="to" at={OPERA} anchor={{ x: 0, y: 1 }} button={label}>
              <Pressable role="button" onPress={label.onPress} style={styles.label}>
                <Text>Nhà hát Thành phố</Text>
              </Pressable>
            </MapMarker>
            <MapMarker id="car" at={car} anchor={{ x: 0.5, y: 0.5 }}>
              <View style={styles.car} />
            </MapMarker>
          </MapCanvas>
        )}
      </View>
      <View style={styles.panel}>
        <View style={styles.buttons}>
          {buttons.map(([title, press]) => (
            <Pressable key={title} role="button" onPress={press} style={styles.button}>
              <Text>{title}</Text>
            </Pressable>
          ))}
        </View>
        <Text testID="view">
          {view &&
            `${view.center.map((degrees) => degrees.toFixed(5))} zoom ${view.zoom.toFixed(2)} ${Math.round(view.bearing)}° ${Math.round(view.pitch)}°`}
        </Text>
        <Text testID="events">{events.join(' · ')}</Text>
        <Text testID="touch">
          {touch && `${touch.phase} ${Math.round(touch.x)}, ${Math.round(touch.y)}, ${touch.fingers}`}
        </Text>
      </View>
    </View>
  );
}

/**
 * Lives outside the component because it depends on no state. It is declared below MapPage but
 * read when the button is pressed, after the module has finished loading.
 */
const navigation = {
  center: BEN_THANH,
  zoom: 17,
  bearing: 50,
  pitch: 55,
  padding: { top: 240, bottom: 0 },
  duration: 600,
};

/**
 * Turns a share of the route into a coordinate by straight interpolation within one leg. The legs
 * count as equal parts whatever their length, so with three legs each takes a third of the range.
 * The share must stay at or above 0 and below 1: at exactly 1 the leg would be 3 and ROUTE[4] does
 * not exist.
 */
function pointOnRoute(share: number): LngLat {
  const leg = Math.floor(share * (ROUTE.length - 1));
  // For a share of 0.5, 0.5 × 3 is 1.5, which gives leg 1 and along 0.5. The car then stands
  // halfway between the second and third points.
  const along = share * (ROUTE.length - 1) - leg;
  const [from, to] = [ROUTE[leg], ROUTE[leg + 1]];
  return [from[0] + (to[0] - from[0]) * along, from[1] + (to[1] - from[1]) * along];
}

const ROUTE_LAYERS = [
  {
    id: 'route-casing',
    color: '#ffffff',
    width: ['interpolate', ['linear'], ['zoom'], 10, 5.4, 17, 12.8],
    opacity: 0.9,
  },
  { id: 'route-line', color: '#0068ff', width: ['interpolate', ['linear'], ['zoom'], 10, 2.4, 17, 8.8] },
];

const styles = StyleSheet.create({
  page: { flex: 1 },
  map: { flex: 1 },
  pin: { width: 18, height: 24, backgroundColor: '#d92d20', borderRadius: 9, borderBottomLeftRadius: 0 },
  label: { padding: 8, borderRadius: 8, backgroundColor: '#ffffff' },
  car: { width: 20, height: 20, borderRadius: 10, borderWidth: 3, borderColor: '#ffffff', backgroundColor: '#12805c' },
  panel: { height: 190, padding: 12, gap: 8 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  button: { paddingHorizontal: 12, paddingVertical: 8, borderRadius: 8, backgroundColor: '#e6eefc' },
});
