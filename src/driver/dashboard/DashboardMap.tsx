import { useIsFocused } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongMap } from '@/maps/map/GoongMap';
import { MapDim } from '@/maps/map/MapDim';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { COLORS } from '@/ui/theme/tokens';
import { useDrawnLocation } from '../position/useDriverMapLocation';
import { DriverSearchRadar } from './DriverSearchRadar';
import { destinationOf } from './destination';
import type { Home } from './home';
import { useSeenLocation } from './useDashboardPosition';
import { useDestinationArrival } from './useDestinationArrival';
import { useDestinationRoute } from './useDestinationRoute';
import type { HomeLayout } from './useHomeLayout';

type DashboardMapProps = Pick<Home, 'record' | 'gates' | 'camera' | 'position'> & {
  layout: HomeLayout;
  onDrawn(): void;
};

/** The map behind the driver's home. It is dark while they are offline. */
export function DashboardMap({ layout, onDrawn, ...home }: DashboardMapProps) {
  const { isOnline } = home.gates;
  return (
    <View style={[styles.map, { left: layout.mapLayout.mapLeft }]}>
      <FollowingMap {...home} insets={layout.mapInsets} onDrawn={onDrawn}>
        {isOnline && <OwnMarker position={home.position} />}
        <Destination {...home} />
      </FollowingMap>
      <MapDim color={COLORS.text} opacity={isOnline ? 0 : 0.28} durationMs={280} />
    </View>
  );
}

const CONTROLS_HEIGHT = 60; // the row with the switch, and the room above it

interface FollowingMapProps extends Pick<Home, 'gates' | 'camera' | 'position'> {
  insets: HomeLayout['mapInsets'];
  onDrawn(): void;
  children: ReactNode;
}

/** Knows whether the driver stands in its middle. */
function FollowingMap({ gates, camera, position, insets, onDrawn, children }: FollowingMapProps) {
  const driver = useSeenLocation(position);
  const { height } = useWindowDimensions();
  const visible = { height, insetTop: insets.top, insetBottom: insets.bottom };
  return (
    <GoongMap
      ref={camera.map}
      initialRegion={camera.initialRegion}
      contentInsetTop={insets.top}
      contentInsetBottom={insets.bottom}
      retryInPlace
      controlsHeight={CONTROLS_HEIGHT}
      currentLocation={gates.isOnline && gates.locationActive ? driver : null}
      onCurrentLocationCenteredChange={camera.onCenteredChange}
      onRegionChangeStart={camera.onRegionChangeStart}
      onRegionChangeComplete={(region) =>
        camera.onRegionChangeComplete(region, position.location.getLocation(), visible)
      }
      onPresentationReady={onDrawn}
    >
      {children}
    </GoongMap>
  );
}

function OwnMarker({ position }: Pick<Home, 'position'>) {
  const driver = useSeenLocation(position);
  const isFocused = useIsFocused();
  if (!driver) return null;
  return (
    <GoongMarker id="driver-self" kind="user" title="Vị trí hiện tại" coordinate={driver}>
      <DriverSearchRadar active={isFocused} />
    </GoongMarker>
  );
}

/** Where the driver wants to go by themselves, and the way there. */
function Destination({ record, gates, camera, position }: Pick<Home, 'record' | 'gates' | 'camera' | 'position'>) {
  useDestinationArrival(record, useDrawnLocation(position.location));
  const isShown = gates.isOnline && gates.locationActive && !gates.isOnRide;
  const destination = isShown ? destinationOf(record.driver) : null;
  const { vehicleType } = record.driver ?? {};
  const route = useDestinationRoute({ destination, position: useSeenLocation(position), vehicleType, camera });
  if (!destination) return null;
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
