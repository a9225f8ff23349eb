import { type RefObject, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { GoongSelfArrow } from '@/maps/markers/GoongSelfArrow';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { afterInteractions } from '@/platform/interactions';
import type { Ride } from '@/rides/record/ride';
import { PAGE_BACKGROUND } from '@/ui/theme/tokens';
import { useRideGuide, useTakeFix } from './RideGuide';
import { RideMarkers, tripStops } from './RideMarkers';
import { useWholeTripRoute } from './useWholeTripRoute';

interface Props {
  ride: Ride;
  runningRide: Ride | null;
  /** What header and sheet cover. */
  insetTop: number;
  insetBottom: number;
  left: number;
  onPress: () => void;
  /** The map has been drawn. */
  onDrawn: () => void;
}

const SPAN = 0.02; // degrees

/** The trip behind the sheet. It comes after the sheet: an offer has to be read at once. */
export function RideMap(props: Props) {
  const [isDue, setDue] = useState(false);
  useEffect(() => afterInteractions(() => setDue(true)), []);
  return <View style={[styles.map, { left: props.left }]}>{isDue && <TripOnMap {...props} />}</View>;
}

function TripOnMap({ ride, runningRide, insetTop, insetBottom, onPress, onDrawn }: Props) {
  const map = useRef<GoongMapHandle>(null);
  const takeFix = useTakeFix();
  const route = useWholeTripRoute(ride);
  useTripFraming(map, ride, runningRide, route);
  return (
    <GoongMap
      ref={map}
      initialRegion={{
        latitude: ride.pickupLat,
        longitude: ride.pickupLng,
        latitudeDelta: SPAN,
        longitudeDelta: SPAN,
      }}
      contentInsetTop={insetTop}
      contentInsetBottom={insetBottom}
      progressiveReveal
      retryInPlace
      showsUserLocation
      showsUserPuck={false}
      onUserLocationChange={takeFix}
      onPress={onPress}
      onPresentationReady={onDrawn}
    >
      <GoongRouteLine id="trip-route" coordinates={mapRouteCoordinates(route)} opacity={0.85} width={4} />
      <RideMarkers ride={ride} runningRide={runningRide} />
      <DriverArrow />
    </GoongMap>
  );
}

/** A component of its own: a new position redraws nothing else of the map. */
function DriverArrow() {
  const { position } = useRideGuide();
  return position && <GoongSelfArrow coordinate={position} heading={position.heading} />;
}

/** Shows the whole trip, and again when more of it is known. */
function useTripFraming(
  map: RefObject<GoongMapHandle | null>,
  ride: Ride,
  runningRide: Ride | null,
  route: RoutePreview | null,
) {
  const points = tripStops(ride, runningRide).map(({ coordinate }) => coordinate);
  const key = JSON.stringify([points, Boolean(route)]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when the trip looks different
  useEffect(() => {
    map.current?.fitToCoordinates([...mapRouteCoordinates(route), ...points], { focus: points });
  }, [map, key]);
}

const styles = StyleSheet.create({ map: { ...StyleSheet.absoluteFill, backgroundColor: PAGE_BACKGROUND } });
