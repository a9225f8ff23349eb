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

/** One screen from the choice of a vehicle to the payment. It keeps what outlives the change from form to ride. */
export function BookingScreen() {
  const action = useBookingAction();
  const { toast, element: toastElement } = useBookingToast();
  const shown = useShownRide();
  const { ride } = shown;
  const sheet = useSheetLayout(ride?.id);
  const isBooking = useRideStore((state) => state.booking);
  // The map changes with the ride, not at the press: without a network, the one that is there would go and none would come.
  const isSearching = ride?.status === 'SEARCHING';
  const [isMapDrawn, setMapDrawn] = useState(false);
  const onMapDrawn = useCallback(() => setMapDrawn(true), []);

  // What was said of the booking is outdated once it turns out to be a ride.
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
