/*
 * Shows the pickup, stop and drop-off on a map with a sheet for editing and booking them. The
 * points come from the active ride if there is one, and otherwise from the booking draft. They
 * feed the estimates, the route preview and the map's framing, and the estimate in turn supplies
 * the price that enables booking. Edits happen in the location picker, and changed points come
 * back through the stores.
 */
import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { RiderRoutes } from '@/core/screen/routes';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { formatCurrency } from '@/core/text/format';
import { GoongMap } from '@/maps/map/GoongMap';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import { pointsFromRide } from '@/maps/picker/pickerModel';
import { useBookingEstimatePrefetch } from '@/maps/picker/useBookingEstimatePrefetch';
import { useRoutePreview } from '@/maps/routing/useRoutePreview';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

type Navigation = NavigationProp<RiderRoutes>;

/** In local builds, until the booking screen exists: the chosen points on the map, booked and changed. */
export function TrialBookingScreen() {
  const navigation = useNavigation<Navigation>();
  const insets = useSafeAreaInsets();
  const map = useRef<GoongMapHandle>(null);
  // A first guess at the sheet's height. Its onLayout replaces this with the measured value, which
  // the map takes as its bottom inset.
  const [sheetHeight, setSheetHeight] = useState(200);
  const draft = useBookingStore();
  const { activeRide: ride, bookRide, booking, estimatesByVehicle, error } = useRideStore();
  // An active ride wins over the draft, so leftover draft points cannot show up on the map during
  // a ride.
  const { pickup, intermediateDestination, dropoff } = ride ? pointsFromRide(ride) : draft;
  const isFocused = useIsFocused();
  // Estimates serve booking only, so fetching them is switched off once a ride exists.
  useBookingEstimatePrefetch({ enabled: !ride, pickup, intermediateDestination, dropoff });
  // The destination is withheld while another screen has the focus, so points being edited in the
  // picker do not keep asking for routes here. Regaining focus passes it again.
  const preview = useRoutePreview({
    targetKey: 'trial',
    origin: pickup,
    destination: isFocused ? dropoff : null,
    vehicleType: draft.vehicleType,
  });

  useEffect(() => {
    // flatMap drops the missing points, since an empty array adds nothing: a pickup, no stop and a
    // drop-off give two points.
    const points = [pickup, intermediateDestination, dropoff].flatMap((point) => point ?? []);
    // The route's own coordinates are included because a road may bend outside the box formed by
    // the points. The effect runs again when the preview arrives, so the first framing uses the
    // points alone.
    map.current?.fitToCoordinates([...points, ...(preview?.coordinates ?? [])]);
  }, [pickup, intermediateDestination, dropoff, preview]);

  /** As the booking does: the pickup on the map, the drop-off by its address, and both of a ride through the search. */
  const edit = (field: 'pickup' | 'dropoff') =>
    navigation.navigate('RiderLocationPicker', {
      source: 'booking',
      activeField: field,
      ...(ride && { changeActiveRide: { field, rideId: ride.id } }),
      ...(!ride && field === 'pickup' && { initialStep: 'confirmPickup', autoFocus: false }),
    });
  // During a ride the price is the ride's own. Before one it is the estimate for the chosen
  // vehicle type, undefined until that estimate is there, which also keeps the booking button
  // disabled.
  const price = ride ? ride.priceSummary : estimatesByVehicle[draft.vehicleType]?.priceSummary;
  const book = () => {
    // Both ends are required, while the stop may be missing. The check also narrows the types for
    // the request below.
    if (!pickup || !dropoff) return;
    const { vehicleType, paymentMethod } = draft;
    // The total sent along is the one the sheet displays, so the request states the price the
    // rider saw when pressing.
    const expectedTotalVnd = price?.customerPaysTotalVnd;
    const route = { pickup, intermediateDestination, dropoff };
    // The promise is not awaited: progress and failure reach the screen through booking and error
    // in the ride store.
    void bookRide({ vehicleType, ...route, paymentMethod, expectedTotalVnd, shareLiveLocation: true });
  };

  // useStartupScreenLayout is a hook although it is called inside the markup. It has to run on
  // each render, so no early return may be placed above it.
  return (
    <View onLayout={useStartupScreenLayout()} style={styles.page}>
      <GoongMap ref={map} contentInsetTop={insets.top} contentInsetBottom={sheetHeight}>
        {preview && <GoongRouteLine id="route" coordinates={preview.coordinates} />}
        {pickup && <GoongMarker id="pickup" kind="pickup" coordinate={pickup} />}
        {intermediateDestination && <GoongMarker id="stop" kind="dropoff" coordinate={intermediateDestination} />}
        {dropoff && <GoongMarker id="dropoff" kind="dropoff" coordinate={dropoff} />}
      </GoongMap>
      <View
        style={[styles.sheet, { paddingBottom: insets.bottom + SPACING.lg }]}
        onLayout={({ nativeEvent }) => setSheetHeight(nativeEvent.layout.height)}
      >
        <TripRouteAddresses
          numberOfLines={1}
          ride={{
            pickupAddress: pickup?.address ?? '',
            intermediateDestinationAddress: intermediateDestination?.address,
            dropoffAddress: dropoff?.address ?? '',
          }}
        />
        <Text style={APP_TEXT.heading}>
          {[ride?.status, draft.vehicleType, price && formatCurrency(price.customerPaysTotalVnd)]
            .filter(Boolean)
            .join(' · ')}
        </Text>
        {error && <Text style={styles.error}>{error}</Text>}
        <View style={styles.buttons}>
          <Button variant="outline" title="Sửa điểm đón" onPress={() => edit('pickup')} style={styles.button} />
          <Button variant="outline" title="Sửa điểm đến" onPress={() => edit('dropoff')} style={styles.button} />
        </View>
        <View style={styles.buttons}>
          <Button variant="neutral" title="Quay lại" onPress={navigation.goBack} style={styles.button} />
          {!ride && <Button title="Đặt xe" loading={booking} disabled={!price} onPress={book} style={styles.button} />}
        </View>
      </View>
    </View>
  );
}

/**
 * The sheet lies over the map instead of beside it, which is why its measured height must be
 * handed to the map as an inset.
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
  error: { ...APP_TEXT.body, color: COLORS.danger },
  buttons: { flexDirection: 'row', gap: SPACING.md },
  button: { flex: 1 },
});
