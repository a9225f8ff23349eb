import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useRef } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { RiderRoutes } from '@/core/screen/routes';
import { type AlertButton, showAlert } from '@/platform/alert';
import { type ChangedField, canChangePlace, placeChangeFailed, whyPlaceCannotChange } from '@/rides/record/placeChange';
import type { Ride } from '@/rides/record/ride';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { useRideStore } from '@/rides/store/rideStore';
import { useDropoffChangePermission } from './useDropoffChangePermission';

/** What the rider can still change about a ride under way. */
export function useTripFunctions(ride: Ride) {
  const navigation = useNavigation<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>>();
  const { permission, askAgain } = useDropoffChangePermission(ride);
  const isMenuOpen = useRef(false);

  const canChange = {
    pickup: isPickupRouteStatus(ride.status) && Boolean(ride.driverId) && !ride.pickupChangedAt, // once per ride
    dropoff: permission === 'allowed',
  };
  const isUnknown = permission === 'unavailable';
  /** Whether the ride is still the one for which the menu was drawn. */
  const isCurrentTripForFunctions = () =>
    navigation.isFocused() && isSameTrip(ride, useRideStore.getState().activeRide);

  const onChangeActiveLocation = (field: ChangedField) => {
    // The ride may have changed while the menu was open. In that case, the rider reads why the place cannot change.
    const { activeRide } = useRideStore.getState();
    if (!navigation.isFocused() || activeRide?.id !== ride.id) return;
    if (!canChangePlace(field, activeRide)) {
      return showAlert(placeChangeFailed(field), whyPlaceCannotChange(field, activeRide));
    }
    const changeActiveRide = { field, rideId: ride.id };
    const search = { autoFocus: true, source: 'booking', activeField: field, initialStep: 'search' } as const;
    navigation.push('RiderLocationPicker', { ...search, changeActiveRide });
  };

  const openTripFunctions = () => {
    if (isMenuOpen.current || !isCurrentTripForFunctions()) return;
    isMenuOpen.current = true;
    const buttons: AlertButton[] = [{ text: 'Đóng', style: 'cancel' }];
    if (canChange.pickup) buttons.push({ text: 'Đổi điểm đón', onPress: () => onChangeActiveLocation('pickup') });
    if (canChange.dropoff) buttons.push({ text: 'Đổi điểm đến', onPress: () => onChangeActiveLocation('dropoff') });
    if (isUnknown) buttons.push({ text: 'Thử lại', onPress: () => isCurrentTripForFunctions() && askAgain() });
    const message = isUnknown ? 'Chưa kiểm tra được quyền đổi điểm đến.' : undefined;
    const options = { buttons, cancelable: true, isCurrent: isCurrentTripForFunctions };
    void showQueuedAlert('Chức năng chuyến đi', message, options).finally(() => {
      isMenuOpen.current = false;
    });
  };

  return { isAvailable: canChange.pickup || canChange.dropoff || isUnknown, openTripFunctions };
}

const DECIDING = ['id', 'status', 'driverId', 'pickupChangedAt', 'dropoffChangedAt'] as const;

const isSameTrip = (drawn: Ride, current: Ride | null): boolean =>
  current !== null && DECIDING.every((field) => (drawn[field] ?? null) === (current[field] ?? null));
