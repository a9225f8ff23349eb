/*
 * Guides a driver on a map to the target of the active ride, or to a fixed place when there is
 * none. Location fixes from the map enter useGuidedTrip, which filters them, requests a route and
 * derives guidance, and useTripCamera then moves the map to match. The navigation mode lives in a
 * shared store under one key, so the banner, the sheet actions and map gestures all steer the same
 * state. For trials, a button can play a drive along the route by feeding made-up positions to the
 * test device.
 */
import { type NavigationProp, type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAppActive } from '@/core/screen/useAppActive';
import { formatDistance } from '@/core/text/format';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { driverRidePeekTitle } from '@/driver-ride/sheet/rideSheetTitle';
import { GoongMap } from '@/maps/map/GoongMap';
import { MapSheetActions } from '@/maps/map/MapSheetActions';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { GoongSelfArrow } from '@/maps/markers/GoongSelfArrow';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { NavStepBanner } from '@/maps/routing/NavStepBanner';
import { shouldUseNavSample, usableNavigationFix } from '@/maps/routing/navFixes';
import { buildNavRoute } from '@/maps/routing/navRoute';
import { setRideNavigationMode, useRideNavigationChoice } from '@/maps/routing/rideNavigationChoice';
import { useDriverRouteGuidance } from '@/maps/routing/useDriverRouteGuidance';
import { useNavVoiceGuidance } from '@/maps/routing/useNavVoiceGuidance';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import type { Ride } from '@/rides/record/ride';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { RunningRideContact } from './RunningRideContact';
import { RunningRideSteps, rideTarget } from './RunningRideSteps';

/**
 * One key ties together the mode choice, the route target, the guidance phase and the camera. It
 * is not a ride's id, so the chosen mode outlasts a change of ride while the page stays open.
 */
const TRIP = 'trip-map';
const ZOO: LatLng = { lat: 10.7875, lng: 106.705 };

/**
 * In local builds, until the ride screen can do it: the driver's ride with its guidance; without one, the guidance from
 * anywhere to the zoo. Along a real drive or one that the page makes up.
 */
export function TripMapScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const ride = useFollowedRide();
  // The target follows the ride's status, so it moves from the pickup to the next destination
  // without any action on this page.
  const destination = ride ? rideTarget(ride) : ZOO;
  const insets = useSafeAreaInsets();
  const map = useRef<GoongMapHandle>(null);
  const [sheetHeight, setSheetHeight] = useState(0);
  // Kept here because two places need it: the voice guidance inside useGuidedTrip and the toggle
  // on the banner.
  const [muted, setMuted] = useState(false);
  const trip = useGuidedTrip(muted, destination);
  const { mode, isGuided, preview, driver } = trip;
  // Guidance progress comes first, so the part already driven disappears from the line. Before
  // there is progress the whole preview is drawn, and before a preview nothing is.
  const line = driver.progress?.remaining ?? preview?.coordinates ?? [];
  useTripCamera(map, trip, line, destination);

  // RunningRideSteps is keyed by status, so a completed step mounts a new button rather than
  // carrying over the busy state of the last one.
  return (
    <View style={styles.page}>
      <GoongMap
        ref={map}
        showsUserLocation
        showsUserPuck={false}
        highAccuracyLocation
        navigationPhaseKey={mode === 'follow' ? TRIP : null}
        contentInsetBottom={sheetHeight}
        onUserLocationChange={trip.takeFix}
        onRegionChangeStart={({ isUserInteraction }) => {
          // Only a gesture by the user leaves follow mode; the camera's own moves must not. Browse
          // keeps the guidance running and merely stops the camera from following.
          if (isUserInteraction && mode === 'follow') setRideNavigationMode(TRIP, 'browse');
        }}
      >
        <GoongRouteLine id="route" coordinates={line} width={6} />
        <GoongMarker id="dropoff" kind="dropoff" coordinate={destination} />
        {trip.position && (
          <GoongSelfArrow coordinate={trip.position} heading={driver.heading} navigating={mode === 'follow'} />
        )}
      </GoongMap>
      {isGuided && (
        <NavStepBanner
          guidance={driver.guidance}
          voiceMuted={muted}
          onToggleVoice={() => setMuted(!muted)}
          onClose={() => setRideNavigationMode(TRIP, 'overview')}
          style={{ top: insets.top }}
        />
      )}
      <MapSheetActions
        sheetHeight={sheetHeight}
        onLocate={(position) => map.current?.centerOnCoordinate(position)}
        onNavigate={() => setRideNavigationMode(TRIP, 'follow')}
        navigationMode={isGuided ? mode : null}
      />
      <View
        style={[styles.sheet, { paddingBottom: insets.bottom + SPACING.lg }]}
        onLayout={({ nativeEvent }) => setSheetHeight(nativeEvent.layout.height)}
      >
        <Text style={APP_TEXT.heading}>{preview ? summaryOf(preview, ride) : 'Đang tìm đường…'}</Text>
        {ride && <RunningRideContact ride={ride} />}
        {ride && <RunningRideSteps key={ride.status} ride={ride} position={trip.position} />}
        <View style={styles.buttons}>
          <Button title="Quay lại" variant="neutral" onPress={navigation.goBack} style={styles.button} />
          <TestDriveButton route={preview} />
        </View>
      </View>
    </View>
  );
}

/**
 * Minutes are rounded but never shown below 1: 0.3 rounds to 0 and shows as 1, while 7.6 shows as
 * 8.
 */
const summaryOf = ({ distanceKm, durationMin }: RoutePreview, ride: Ride | null) =>
  `${ride ? driverRidePeekTitle(ride.status) : 'Thảo Cầm Viên'} · ${formatDistance(distanceKm)} · ${Math.max(1, Math.round(durationMin))} phút`;

/** The driver's ride. Once it is over for them, wherever it ended, the page leads home. */
function useFollowedRide(): Ride | null {
  const navigation = useNavigation<NativeStackNavigationProp<DriverRoutes>>();
  const isFocused = useIsFocused();
  const ride = useDriverStore((state) => state.activeRide);
  // The presence of params marks a visit made for a ride. Opened without them, the page stays
  // usable with no ride at all.
  const isForRide = useRoute<RouteProp<DriverRoutes, 'TripMap'>>().params !== undefined;
  const isOver = isForRide && !ride;
  useEffect(() => {
    // popToTop waits for focus, as it would otherwise also close a screen lying above the map. The
    // effect runs again when focus returns, so the departure is only postponed.
    if (isOver && isFocused) navigation.popToTop();
  }, [isOver, isFocused, navigation]);
  return ride;
}

/** Position, route and guidance, as the ride screen of a driver puts them together. */
function useGuidedTrip(muted: boolean, destination: LatLng) {
  // A choice stored for some other ride counts as none here.
  const mode = useRideNavigationChoice(({ choice }) => (choice?.rideId === TRIP ? choice.mode : null));
  // The cleanup drops the choice on unmount, so the next visit does not begin in the middle of
  // guidance.
  useEffect(() => () => setRideNavigationMode(TRIP, null), []);
  // Follow and browse both keep guidance on and differ only in the camera. Overview and no choice
  // leave it off.
  const isGuided = mode === 'follow' || mode === 'browse';
  const phaseKey = isGuided ? TRIP : null;
  const isFocused = useIsFocused();
  // Guidance and voice need the app in the foreground and this screen in focus.
  const isActive = useAppActive() && isFocused;

  const [fix, setFix] = useState<LocationFix | null>(null);
  // Each fix is compared with the last accepted one through the updater, which stays correct when
  // several arrive before a render. Returning the same object for a rejected fix leaves the state
  // unchanged.
  const takeFix = (next: LocationFix) =>
    setFix((before) => (usableNavigationFix(next) && shouldUseNavSample(before, next) ? next : before));
  // The route is an input to guidance, and being off it is an output. Keeping the flag in state
  // breaks that circle: it is set after one render and reaches the route request in the next.
  const [needsReroute, setNeedsReroute] = useState(false);
  const preview = useRoutePreview({
    targetKey: TRIP,
    origin: fix,
    originSampledAt: fix?.sampledAt,
    destination,
    vehicleType: 'BIKE',
    mode: 'vehicle',
    minimumOriginMovementM: 30,
    needsReroute,
  });
  const driver = useDriverRouteGuidance(phaseKey, isActive, fix, preview);
  // This also resets the flag once guidance is back on a route, so the request for a new one does
  // not stay on.
  useEffect(() => setNeedsReroute(driver.offRoute), [driver.offRoute]);
  useNavVoiceGuidance(driver.guidance, { phaseKey, enabled: isActive, muted });
  // The position from guidance is preferred, with the accepted fix as a substitute. It remains
  // null until the first usable fix.
  return { mode, isGuided, preview, driver, takeFix, position: driver.position ?? fix };
}

/** Frames the whole route, or follows the driver. */
function useTripCamera(
  map: RefObject<GoongMapHandle | null>,
  trip: ReturnType<typeof useGuidedTrip>,
  line: LatLng[],
  destination: LatLng,
) {
  const { mode, isGuided, driver } = trip;
  const { position, heading, awaitingLocation } = driver;
  // A boolean instead of the line itself, so the framing effect notices the first appearance of a
  // line but not each shortening of it.
  const hasLine = line.length > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: framed once, not again with each position
  useEffect(() => {
    // Framing happens when a line appears, when guidance ends or when the destination moves. The
    // destination is added because the line may stop short of it.
    if (hasLine && !isGuided) map.current?.fitToCoordinates([...line, destination]);
  }, [hasLine, isGuided, destination.lat, destination.lng]);

  useEffect(() => {
    // Browse and overview leave the camera to the user. The camera also holds still while guidance
    // is waiting for a location.
    if (mode !== 'follow' || !position || awaitingLocation) return;
    map.current?.animateNavigationCamera({ ...position, heading, zoomLevel: 17, phaseKey: TRIP });
  }, [map, mode, position, heading, awaitingLocation]);
}

/**
 * 10 metres per second is 36 km/h.
 */
const TEST_SPEED_M_PER_S = 10;

/** Moves the browser's made-up phone along the route. */
function TestDriveButton({ route }: { route: RoutePreview | null }) {
  // Null means that no drive is running. The way is built at the press and then kept, so a preview
  // that changes during the drive does not alter the path being played.
  const [way, setWay] = useState<ReturnType<typeof buildNavRoute>>(null);

  useEffect(() => {
    if (!way) return;
    // Distance is derived from elapsed time rather than counted in ticks, so late or skipped ticks
    // do not slow the drive. performance.now() is also unaffected by changes to the system clock.
    const startedAt = performance.now();
    const timer = setInterval(() => {
      // After 2,500 ms this gives 2.5 × 10 = 25 m.
      const drivenM = ((performance.now() - startedAt) / 1_000) * TEST_SPEED_M_PER_S;
      // Takes the last segment that begins at or before the distance driven. With offsets 0, 40
      // and 100, a distance of 55 m picks the one at 40. The search relies on segments being in
      // order of offset.
      const segment = way.segments.findLast(({ offsetM }) => offsetM <= drivenM) ?? way.segments[0];
      const { start, end, offsetM, lengthM, heading } = segment;
      // The share of the segment already covered: 55 m driven, offset 40 and length 60 give 15 /
      // 60 = 0.25. Past the end of the route the cap of 1 keeps the position at the last point.
      const fraction = Math.min(1, (drivenM - offsetM) / lengthM);
      const latitude = start.lat + fraction * (end.lat - start.lat);
      const longitude = start.lng + fraction * (end.lng - start.lng);
      // The position goes to the test device instead of this page's state, so it has to come back
      // through the map as a fix and pass the same filter as a real one.
      window.testDevice.set('position', { latitude, longitude, heading });
    }, 200);
    // Stopping the drive, starting another or leaving the page ends the timer, so two drives never
    // run at once.
    return () => clearInterval(timer);
  }, [way]);

  return (
    <Button
      title={way ? 'Dừng chạy thử' : 'Chạy thử'}
      disabled={!route}
      onPress={() => setWay(way ? null : buildNavRoute(route))}
      style={styles.button}
    />
  );
}

/**
 * The sheet is laid over the map, so its height reaches the map through sheetHeight rather than
 * through the layout.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  sheet: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    gap: SPACING.md,
    padding: SPACING.lg,
    borderTopLeftRadius: 16,
    borderTopRightRadius: 16,
    backgroundColor: COLORS.background,
  },
  buttons: { flexDirection: 'row', gap: SPACING.md },
  button: { flex: 1 },
});
