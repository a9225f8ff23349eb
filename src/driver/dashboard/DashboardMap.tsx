import { useIsFocused } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useAppActive } from '@/core/screen/useAppActive';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongMap } from '@/maps/map/GoongMap';
import { MapDim } from '@/maps/map/MapDim';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { SearchRadar } from '@/maps/markers/SearchRadar';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { COLORS } from '@/ui/theme/tokens';
import { useDrawnLocation } from '../position/useDriverMapLocation';
import { destinationOf, useDestinationArrival, useDestinationRoute, type Way } from './destination';
import { useHome, useSeenLocation } from './home';

/** The map of the driver's home. It is darkened while the driver is offline. */
export function DashboardMap() {
  const left = useHome(({ layout }) => layout.places.mapLayout.mapLeft);
  const isOnline = useHome(({ gates }) => gates.isOnline);
  return (
    <View style={[styles.map, { left }]}>
      <FollowingMap>
        {isOnline && <OwnMarker />}
        <Destination />
      </FollowingMap>
      <MapDim color={COLORS.text} opacity={isOnline ? 0 : 0.28} durationMs={280} />
    </View>
  );
}

const CONTROLS_HEIGHT = 60; // the row with the switch, and the room above it

/** Tells `camera` whether the driver's position is in the middle of the map. */
function FollowingMap({ children }: { children: ReactNode }) {
  const camera = useHome((home) => home.camera);
  const { location } = useHome(({ position }) => position);
  const isLocated = useHome(({ gates }) => gates.isOnline && gates.locationActive);
  const driver = useSeenLocation();
  const { height } = useWindowDimensions();
  const insetTop = useHome(({ layout }) => layout.insetTop);
  const insetBottom = useHome(({ layout }) => layout.insetBottom);
  const visible = { height, insetTop, insetBottom };
  return (
    <GoongMap
      ref={camera.map}
      initialRegion={camera.initialRegion}
      contentInsetTop={insetTop}
      contentInsetBottom={insetBottom}
      retryInPlace
      controlsHeight={CONTROLS_HEIGHT}
      currentLocation={isLocated ? driver : null}
      onCurrentLocationCenteredChange={camera.onCenteredChange}
      onRegionChangeStart={camera.onRegionChangeStart}
      onRegionChangeComplete={(region) => camera.onRegionChangeComplete(region, location.getLocation(), visible)}
      onPresentationReady={useHome(({ onMapDrawn }) => onMapDrawn)}
    >
      {children}
    </GoongMap>
  );
}

function OwnMarker() {
  const driver = useSeenLocation();
  const isFocused = useIsFocused();
  if (!driver) return null;
  return (
    <GoongMarker id="driver-self" kind="user" title="Vị trí hiện tại" coordinate={driver}>
      <DriverSearchRadar active={isFocused} />
    </GoongMarker>
  );
}

/** The home is open all day, so the animation pauses whenever nobody can see it. */
function DriverSearchRadar({ active }: { active: boolean }) {
  return <SearchRadar active={useAppActive() && active} />;
}

/** The destination that the driver has chosen, and the way there. */
function Destination() {
  const record = useHome((home) => home.record);
  const { location } = useHome(({ position }) => position);
  const isShown = useHome(({ gates }) => gates.isOnline && gates.locationActive && !gates.isOnRide);
  useDestinationArrival(record, useDrawnLocation(location));
  const destination = isShown ? destinationOf(record.driver) : null;
  useCountdownTick(destination !== null); // the destination expires
  return destination && <WayThere destination={destination} vehicleType={record.driver?.vehicleType} />;
}

function WayThere({ destination, vehicleType }: Pick<Way, 'destination' | 'vehicleType'>) {
  const camera = useHome((home) => home.camera);
  const route = useDestinationRoute({ destination, position: useSeenLocation(), vehicleType, camera });
  return (
    <>
      <GoongRouteLine
        id="driver-destination-route"
        coordinates={mapRouteCoordinates(route)}
        color={COLORS.primaryPressed}
        opacity={0.9}
        width={5}
      />
      <GoongMarker id="driver-destination" kind="dropoff" title="Điểm muốn đến" coordinate={destination} />
    </>
  );
}

const styles = StyleSheet.create({ map: { position: 'absolute', top: 0, right: 0, bottom: 0 } });
