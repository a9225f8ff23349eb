import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { useTripMapLocate } from '@/maps/map/useTripMapLocate';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { GoongSelfArrow } from '@/maps/markers/GoongSelfArrow';
import { setRideNavigationMode } from '@/maps/routing/rideNavigationChoice';
import { afterInteractions } from '@/platform/interactions';
import type { Ride } from '@/rides/record/ride';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';
import { type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { RideCamera } from './RideCamera';
import { useRideGuide, useRideNavigation, useTakeFix } from './RideGuide';
import { RideLines } from './RideLines';
import { RideMapButtons } from './RideMapButtons';
import { RideMarkers } from './RideMarkers';
import { TurnBanner } from './TurnBanner';
import { useWholeTripRoute } from './useWholeTripRoute';

interface Props {
  opened: OpenedRide;
  ride: Ride;
  /** What the header covers from the top of the screen, and the sheet from its bottom. */
  headerBottom: number;
  sheetHeight: number;
  /** Between the sheet and the buttons above it. */
  buttonGap: number;
  left: number;
  onPress: () => void;
  /** The map has been drawn. */
  onDrawn: () => void;
}

const SPAN = 0.02; // degrees
const SHEET_GAP = 16;
const TURN_GAP = 12;

/** The map behind the sheet, and what floats over it. It is drawn after the sheet: an offer must be readable at once. */
export function RideMap(props: Props) {
  const [isDue, setDue] = useState(false);
  useEffect(() => afterInteractions(() => setDue(true)), []);
  return isDue ? <RideOnMap {...props} /> : <View style={[styles.map, { left: props.left }]} />;
}

function RideOnMap({ opened, ride, headerBottom, sheetHeight, buttonGap, left, onPress, onDrawn }: Props) {
  const runningRide = useOpenedRideState(opened, (state) => state.runningRide);
  const isRelay = useOpenedRideState(opened, (state) => state.runningRideId !== null);
  const map = useRef<GoongMapHandle>(null);
  const locate = useTripMapLocate({ mapRef: map });
  const [isDriverCentered, setDriverCentered] = useState(false);
  const [turnHeight, setTurnHeight] = useState(0);
  const { mode, followKey } = useRideNavigation();
  const wholeTrip = useWholeTripRoute(ride);

  return (
    <>
      <View style={[styles.map, { left }]}>
        <GoongMap
          ref={map}
          initialRegion={{
            latitude: ride.pickupLat,
            longitude: ride.pickupLng,
            latitudeDelta: SPAN,
            longitudeDelta: SPAN,
          }}
          contentInsetTop={headerBottom + (turnHeight && turnHeight + TURN_GAP)}
          contentInsetBottom={sheetHeight + SHEET_GAP}
          progressiveReveal
          retryInPlace
          showsUserLocation
          showsUserPuck={false}
          highAccuracyLocation={mode !== null}
          listensBelowPages={mode !== null}
          navigationPhaseKey={followKey}
          onUserLocationChange={useTakeFix()}
          onCurrentLocationCenteredChange={setDriverCentered}
          onRegionChangeStart={({ isUserInteraction }) => {
            if (isUserInteraction && followKey) setRideNavigationMode(ride.id, 'browse');
          }}
          onRegionChangeComplete={(_, { isUserInteraction }) => {
            if (isUserInteraction) locate.setLocateFocused(false);
          }}
          onPress={onPress}
          onPresentationReady={onDrawn}
        >
          <GoongRouteLine id="trip-route" coordinates={mapRouteCoordinates(wholeTrip)} opacity={0.85} width={4} />
          <RideLines ride={ride} isRelay={isRelay} />
          <RideMarkers opened={opened} ride={ride} runningRide={runningRide} />
          <DriverArrow />
        </GoongMap>
      </View>
      <RideCamera
        map={map}
        ride={ride}
        isRelay={isRelay}
        runningRide={runningRide}
        route={wholeTrip}
        onDriverShown={() => locate.setLocateFocused(true)}
      />
      <TurnBanner rideId={ride.id} top={headerBottom} onTurnHeightChange={setTurnHeight} />
      <RideMapButtons
        opened={opened}
        ride={ride}
        sheetHeight={sheetHeight}
        sheetGap={buttonGap}
        isDriverCentered={isDriverCentered}
        locate={locate}
      />
    </>
  );
}

/** A component of its own, so that a new position draws nothing else of the map again. */
function DriverArrow() {
  const { position, guidance } = useRideGuide();
  if (!position) return null;
  const heading = guidance ? guidance.heading : position.heading;
  return (
    <GoongSelfArrow coordinate={guidance?.position ?? position} heading={heading} navigating={guidance !== null} />
  );
}

const styles = StyleSheet.create({ map: { ...StyleSheet.absoluteFill, backgroundColor: PAGE_BACKGROUND } });
