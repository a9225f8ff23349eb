import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStartupScreenLayout } from '@/core/screen/startupLayout';
import { useRideStore } from '@/rides/store/rideStore';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { TripSheet } from '../trip/TripSheet';
import { BookingMap } from '../tripMap/BookingMap';
import { DriverRoute } from '../tripMap/DriverRoute';
import { SearchingDim } from '../tripMap/RiderSearchRadar';
import { SearchingMap } from '../tripMap/SearchingMap';
import { BookingForm } from './BookingForm';
import { useBookingAction } from './useBookingAction';
import { useBookingToast } from './useBookingToast';
import { useSheetLayout } from './useSheetLayout';
import { useShownRide } from './useShownRide';

/** One screen from the choice of a vehicle to the payment. What both the form and the ride use is kept here. */
export function BookingScreen() {
  const action = useBookingAction();
  const { toast, element: toastElement } = useBookingToast();
  const shown = useShownRide();
  const { ride } = shown;
  const sheet = useSheetLayout(ride?.id);
  const isBooking = useRideStore((state) => state.booking);
  // The map changes when the ride appears, not at the press: without a network, the new map could not load.
  const isSearching = ride?.status === 'SEARCHING';
  const [isMapDrawn, setMapDrawn] = useState(false);
  const onMapDrawn = useCallback(() => setMapDrawn(true), []);

  // A message about the booking is outdated once the booking has become a ride.
  const bookedRideId = useRideStore((state) => state.bookedRideId);
  useEffect(() => {
    if (bookedRideId) toast.hide();
  }, [bookedRideId, toast]);

  return (
    <View onLayout={useStartupScreenLayout(isMapDrawn)} style={styles.screen}>
      <DriverRoute ride={ride}>
        {isSearching ? (
          <SearchingMap ride={ride} sheet={sheet} onDrawn={onMapDrawn} />
        ) : (
          <BookingMap shown={shown} sheet={sheet} action={action} onDrawn={onMapDrawn} />
        )}
        <SearchingDim visible={isBooking || isSearching} />
        {ride ? (
          <TripSheet ride={ride} shown={shown} sheet={sheet} toast={toast} />
        ) : (
          <BookingForm shown={shown} sheet={sheet} action={action} toast={toast} />
        )}
      </DriverRoute>
      {toastElement}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1, ...APP_SURFACE.page } });
