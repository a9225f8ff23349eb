/*
 * Draws a trip map with a draggable sheet over it and switches between four modes. The mode
 * decides which markers are children of the map and where the camera goes; the sheet's height is
 * passed to the map as its bottom inset and to the floating actions. A simulated drive lives in a
 * store that only the car and the followed driver read, and a timer moves it while one of them is
 * mounted. Events from the map, labels and actions are noted in the sheet.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { PanResponder, Pressable, StyleSheet, Text, View } from 'react-native';
import { create } from 'zustand';
import { bearingDeg, type LatLng } from '@/core/geo/geoMath';
import { GoongMap } from '@/maps/map/GoongMap';
import { MapSheetActions } from '@/maps/map/MapSheetActions';
import { EMPTY_MAP_STYLE, type MapStyle } from '@/maps/map/mapStyle';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongDriverMarker } from '@/maps/markers/GoongDriverMarker';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { GoongSelfArrow } from '@/maps/markers/GoongSelfArrow';
import { useTripLabels } from '@/maps/markers/useTripLabels';
import { COLORS } from '@/ui/theme/tokens';
import { CITY } from '../cityStyle';
import { GalleryNavigator } from '../GalleryNavigator';

// `?page=goongMap&provider&set.goongMaptilesBase=http://localhost:4000/map-tiles` draws the local service's streets.
const usesProvider = new URLSearchParams(window.location.search).has('provider');

const MARKET: LatLng = { lat: 10.7725, lng: 106.698 };
const CROSSING: LatLng = { lat: 10.7745, lng: 106.7009 };
const OPERA: LatLng = { lat: 10.7767, lng: 106.7032 };
/** Two minutes on foot from the market. */
const NEXT_DOOR: LatLng = { lat: 10.7723, lng: 106.6994 };
const BRIDGE: LatLng = { lat: 10.7795, lng: 106.7062 };
/**
 * The line on the map and the path of the simulated drive both use these points, in this order; at
 * least two are needed.
 */
const ROUTE = [MARKET, CROSSING, OPERA, BRIDGE];
/**
 * Seconds for one run along the route. It must stand above the store, as must ROUTE, because the
 * store's first state calls placeOnRoute while the module loads.
 */
const DRIVE_S = 40;

interface Drive {
  at: LatLng;
  /**
   * Degrees from bearingDeg for the current leg, so it changes only at the corners of the route.
   */
  heading: number;
  /**
   * Counts on without a limit; placeOnRoute wraps it when it computes the place.
   */
  second: number;
}

/** A store outside the page, so that a moving car redraws the map, but not the sheet. */
const useDrive = create<Drive>(() => placeOnRoute(0));

export default function GoongMapPage() {
  return <GalleryNavigator title="Bản đồ" screen={TripMap} />;
}

/**
 * Does not read the drive store itself. If it did, each tick would redraw the sheet too, and the
 * sheet's draw count would climb every second.
 */
function TripMap() {
  const map = useRef<GoongMapHandle>(null);
  // The initializer is used for its effect: it publishes the local style during the first render,
  // before the map below is drawn. With `provider` in the query the publishing is skipped.
  useState(() => usesProvider || publishResolvedStyle(CITY as unknown as MapStyle, 0));
  const [mode, setMode] = useState<'trip' | 'close' | 'drive' | 'follow'>('trip');
  const [sheetHeight, setSheetHeight] = useState(260);
  const [events, setEvents] = useState<string[]>([]);
  const [isCentered, setIsCentered] = useState(false);
  // Newest first and four at most: after a, b, c, d, e the list holds e, d, c, b.
  const note = (event: string) => setEvents((before) => [event, ...before].slice(0, 4));
  // A key of the navigation phase, not the mode of the same name. It is set only in the follow
  // mode and equals the phaseKey handed to FollowedDriver, so change both together.
  const phaseKey = mode === 'follow' ? 'drive' : null;
  // The close mode moves the end next to the start, which puts the two labels near each other; the
  // route line still runs to the bridge.
  const dropoff = mode === 'close' ? NEXT_DOOR : BRIDGE;

  // Fits on mounting and on a change of mode only, so dragging the sheet does not pull the camera
  // back.
  useEffect(() => map.current?.fitToCoordinates(mode === 'close' ? [MARKET, NEXT_DOOR] : ROUTE), [mode]);

  return (
    <View style={styles.page}>
      <GoongMap
        ref={map}
        showsUserLocation={mode === 'trip'}
        navigationPhaseKey={phaseKey}
        contentInsetBottom={sheetHeight}
        onPress={() => note('chạm bản đồ')}
        onCurrentLocationCenteredChange={setIsCentered}
        onRegionChangeStart={({ isUserInteraction }) => isUserInteraction && note('người dùng kéo')}
      >
        <GoongRouteLine id="route" coordinates={ROUTE} />
        <TripEnds dropoff={dropoff} note={note} />
        {mode === 'trip' && <GoongMarker id="stop" kind="dropoff" coordinate={OPERA} destinationNumber={1} />}
        {mode === 'trip' && <Kinds />}
        {mode === 'drive' && <DrivingCar />}
        {mode === 'follow' && <FollowedDriver map={map} phaseKey="drive" />}
      </GoongMap>
      <MapSheetActions
        sheetHeight={sheetHeight}
        locateActive={isCentered}
        onLocate={(position) => map.current?.centerOnCoordinate(position)}
        onNavigate={() => setMode('follow')}
        navigationMode={phaseKey && 'follow'}
        onDirections={() => note('bản đồ ngoài')}
        onFunctions={() => note('chức năng')}
      />
      <Sheet height={sheetHeight} onHeight={setSheetHeight}>
        <View style={styles.buttons}>
          {(['trip', 'close', 'drive', 'follow'] as const).map((name) => (
            <Pressable key={name} role="button" onPress={() => setMode(name)} style={styles.button}>
              <Text>{MODES[name]}</Text>
            </Pressable>
          ))}
          <Pressable role="button" onPress={() => publishResolvedStyle(EMPTY_MAP_STYLE, 1)} style={styles.button}>
            <Text>Mất bản đồ</Text>
          </Pressable>
        </View>
        <Text testID="events">{events.join(' · ')}</Text>
      </Sheet>
    </View>
  );
}

/**
 * Needs an entry for each mode name, because the buttons look up their titles here.
 */
const MODES = { trip: 'Chuyến đi', close: 'Điểm gần nhau', drive: 'Xe chạy', follow: 'Dẫn đường' };

function TripEnds({ dropoff, note }: { dropoff: LatLng; note: (event: string) => void }) {
  const address = 'Chợ Bến Thành, đường Lê Lợi, Phường Bến Thành, Quận 1';
  // The places are taken by position, so the order of the ends here must match the names on the
  // left. Each label must also equal the text given to its marker, or the place would be worked
  // out for another text.
  const [pickupPlace, dropoffPlace] = useTripLabels([
    { at: MARKET, label: address, side: 'right' },
    { at: dropoff, label: 'Cầu Ba Son', side: 'left' },
  ]);
  return (
    <>
      <GoongMarker
        id="pickup"
        kind="pickup"
        coordinate={MARKET}
        title="điểm đón"
        label={address}
        labelPlace={pickupPlace}
        onLabelPress={() => note('sửa điểm đón')}
      />
      <GoongMarker
        id="dropoff"
        kind="dropoff"
        coordinate={dropoff}
        destinationNumber={2}
        label="Cầu Ba Son"
        labelPlace={dropoffPlace}
        onLabelPress={() => note('sửa điểm đến')}
      />
    </>
  );
}

/**
 * Further marker kinds at fixed places, shown in the trip mode only. The scooter has no heading,
 * which covers the case of an unknown direction.
 */
function Kinds() {
  return (
    <>
      <GoongMarker id="dot" coordinate={{ lat: 10.7712, lng: 106.7046 }} badge={{ number: 3, tag: 'A' }} />
      <GoongMarker id="user" kind="user" coordinate={{ lat: 10.7785, lng: 106.6995 }} />
      <GoongDriverMarker id="car" coordinate={{ lat: 10.7739, lng: 106.7061 }} heading={40} vehicleType="CAR_GAS_4" />
      <GoongDriverMarker id="bike" coordinate={{ lat: 10.775, lng: 106.6985 }} heading={120} vehicleType="BIKE" />
      <GoongDriverMarker id="scooter" coordinate={{ lat: 10.771, lng: 106.7 }} vehicleType="BIKE_PLUS" />
    </>
  );
}

/**
 * Turns a count of seconds into a place and heading. For second 10, 10 / 40 * 3 gives 0.75: leg 0,
 * three quarters of the way from the market to the crossing, so the latitude is 10.774.
 */
function placeOnRoute(second: number): Drive {
  // The remainder keeps this below the number of legs, so the point after the current one always
  // exists. At second 40 it is 0 again and the car jumps back to the start. Every leg takes the
  // same time, whatever its length.
  const way = ((second % DRIVE_S) / DRIVE_S) * (ROUTE.length - 1);
  const leg = Math.floor(way);
  const [from, to] = [ROUTE[leg], ROUTE[leg + 1]];
  // Straight interpolation by the fraction of the leg already covered: at second 20, way is 1.5
  // and the result lies halfway between the crossing and the opera.
  const mix = (a: number, b: number) => a + (b - a) * (way - leg);
  const at = { lat: mix(from.lat, to.lat), lng: mix(from.lng, to.lng) };
  return { at, heading: bearingDeg(from, to), second };
}

/**
 * The timer belongs to the component that calls this, while the place stays in the store. Leaving
 * the drive mode therefore pauses the car, and the follow mode goes on from the same second. Two
 * callers mounted together would double the speed.
 */
function useRunningDrive() {
  useEffect(() => {
    const timer = setInterval(() => useDrive.setState(({ second }) => placeOnRoute(second + 1)), 1_000);
    return () => clearInterval(timer);
  }, []);
  // Subscribes to the whole state, so the caller redraws on every tick.
  return useDrive();
}

function DrivingCar() {
  const { at, heading } = useRunningDrive();
  return <GoongDriverMarker id="driver" coordinate={at} heading={heading} vehicleType="CAR_GAS_4" />;
}

function FollowedDriver({ map, phaseKey }: { map: React.RefObject<GoongMapHandle | null>; phaseKey: string }) {
  const { at, heading } = useRunningDrive();
  // Each tick makes a new `at` object, so the camera is moved every second even when the heading
  // is unchanged.
  useEffect(
    () => map.current?.animateNavigationCamera({ ...at, heading, zoomLevel: 17, phaseKey }),
    [map, phaseKey, at, heading],
  );
  return <GoongSelfArrow coordinate={at} heading={heading} navigating />;
}

interface SheetProps {
  height: number;
  onHeight: (height: number) => void;
  children: React.ReactNode;
}

/**
 * The height is owned by the page, because the map and the actions need it too; the sheet only
 * reports the height a drag asks for.
 */
function Sheet({ height, onHeight, children }: SheetProps) {
  // A ref, since counting in state would itself cause another draw.
  const draws = useRef(0);
  draws.current += 1;
  // The height at which the last drag ended. The dy of a gesture is measured from its start, so it
  // has to be taken from this and not from the height now shown.
  const held = useRef(height);
  // Each move redraws the sheet, and a responder made anew in the middle of a drag would lose the
  // gesture's distance. The state setter passed as onHeight never changes, so one responder serves
  // throughout.
  const drag = useMemo(
    () =>
      PanResponder.create({
        onStartShouldSetPanResponder: () => true,
        onPanResponderGrant: () => {},
        // Dragging up gives a negative dy and so a taller sheet: from 260, a dy of -100 gives 360.
        // The result stays within 120 and 600, so a dy of 200 gives 120, not 60.
        onPanResponderMove: (_, { dy }) => onHeight(Math.min(600, Math.max(120, held.current - dy))),
        onPanResponderRelease: (_, { dy }) => {
          // Clamped like the move, so the next drag starts from the height on screen and not from
          // beyond the limit.
          held.current = Math.min(600, Math.max(120, held.current - dy));
        },
      }),
    [onHeight],
  );
  return (
    <View style={[styles.sheet, { height }]}>
      <View {...drag.panHandlers} testID="handle" style={styles.handle}>
        <View style={styles.grip} />
      </View>
      {children}
      <Text testID="draws">Bảng đã vẽ {draws.current} lần</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  sheet: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 16,
    gap: 12,
    borderTopLeftRadius: 16,
    borderTopRightRadius: 16,
    backgroundColor: COLORS.background,
  },
  handle: { height: 28, alignItems: 'center', justifyContent: 'center' },
  grip: { width: 40, height: 4, borderRadius: 2, backgroundColor: COLORS.borderStrong },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: { paddingHorizontal: 12, paddingVertical: 8, borderRadius: 8, backgroundColor: COLORS.primaryLight },
});
