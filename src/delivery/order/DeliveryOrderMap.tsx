import { useIsFocused } from '@react-navigation/native';
import { memo, type RefObject, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { serverNow } from '@/core/api/serverClock';
import type { LocationFix } from '@/core/geo/locationFix';
import type { DriverLocationSample } from '@/core/geo/locationFreshness';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryPoints, deliveryRoute } from '../model/deliveryRoute';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { useDriverLocation } from '../store/deliveryStore';
import { type OwnPosition, useOwnPosition } from './ownPosition';
import { useFreshPosition } from './useFreshPosition';

interface Props {
  order: DeliveryOrder;
  /** The position of the driver's own phone. Absent for riders. */
  own?: OwnPosition;
  /** Called with each new position of the driver's own phone. */
  onOwnPosition?: (fix: LocationFix) => void;
}

const SPAN = 0.025; // degrees

/**
 * The map of an order. For a closed order it opens on a press. It is memoized, because typing renders the page again.
 */
export const DeliveryOrderMap = memo(function DeliveryOrderMap(props: Props) {
  if (deliveryIsOpen(props.order.status)) return <OrderOnMap {...props} />;
  return (
    <AccountDetailsAccordion title="Tuyến giao hàng" icon="map" flush>
      <OrderOnMap {...props} />
    </AccountDetailsAccordion>
  );
});

/** Only `DriversWay` and `RidersWay` read the driver's position, so a new one renders nothing else. */
function OrderOnMap({ order, own, onOwnPosition }: Props) {
  const map = useRef<GoongMapHandle>(null);
  const isFocused = useIsFocused();
  const { pickup, dropoff } = deliveryPoints(order);
  return (
    <View style={styles.frame}>
      <GoongMap
        ref={map}
        initialRegion={{ latitude: pickup.lat, longitude: pickup.lng, latitudeDelta: SPAN, longitudeDelta: SPAN }}
        contentInsetTop={PIN_HEIGHT}
        retryInPlace
        showsUserLocation={Boolean(own) && isFocused && deliveryIsOpen(order.status)}
        highAccuracyLocation={Boolean(own)} // reports positions even while the driver stands still
        onUserLocationChange={onOwnPosition}
      >
        {own ? <DriversWay map={map} order={order} own={own} /> : <RidersWay map={map} order={order} />}
        <GoongMarker id="delivery-pickup" kind="pickup" coordinate={pickup} />
        <GoongMarker id="delivery-dropoff" kind="dropoff" coordinate={dropoff} />
      </GoongMap>
    </View>
  );
}

interface WayProps {
  map: RefObject<GoongMapHandle | null>;
  order: DeliveryOrder;
}

function DriversWay({ own, ...way }: WayProps & { own: OwnPosition }) {
  return <Way {...way} driver={useFreshPosition(useOwnPosition(own), Date.now)} />;
}

/** The driver's position comes from the server, with a time of the server's clock. */
function RidersWay({ map, order }: WayProps) {
  const location = useDriverLocation(order);
  const sample = location && { lat: location.lat, lng: location.lng, sampledAt: Date.parse(location.observedAt) };
  const driver = useFreshPosition(sample, serverNow);
  return (
    <>
      <Way map={map} order={order} driver={driver} />
      {driver && deliveryIsOpen(order.status) && <GoongMarker id="delivery-driver" kind="user" coordinate={driver} />}
    </>
  );
}

/** The route line. When it leads somewhere else, the map brings the whole route into view. */
function Way({ map, order, driver }: WayProps & { driver: DriverLocationSample | null }) {
  const isFocused = useIsFocused();
  const isOpen = deliveryIsOpen(order.status);
  const { phase, origin, destination } = deliveryRoute(order, isOpen ? driver : null);
  const preview = useRoutePreview({
    targetKey: `delivery:${order.id}:${phase}`,
    origin,
    originSampledAt: driver?.sampledAt, // so that a missing line is asked for again even if the driver stands still
    destination,
    vehicleType: 'BIKE',
    mode: 'vehicle',
    enabled: isFocused && isOpen,
  });

  const { pickup, dropoff } = deliveryPoints(order);
  const picture = JSON.stringify([order.id, pickup, dropoff, phase]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new position of the driver must not move the map under the user
  useEffect(() => {
    if (isFocused) map.current?.fitToCoordinates([pickup, dropoff, ...(isOpen && driver ? [driver] : [])]);
  }, [isFocused, picture]);

  return preview && !preview.isFallback ? (
    <GoongRouteLine id="delivery-route" coordinates={preview.coordinates} />
  ) : null;
}

const PIN_HEIGHT = 40; // a pin is drawn above its point

const styles = StyleSheet.create({ frame: { height: 265, borderRadius: 16, overflow: 'hidden' } });
