import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import { pausePresses } from '@/platform/pressPause';
import { type BookingPoints, bookingLocationPoint } from '@/rides/record/bookingTypes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { BookingAction } from '../booking/useBookingAction';
import { mayBook } from '../booking/useShownRide';

type Navigation = NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>;

/** Opens the location picker for one point of the draft: to search for another place, or to confirm it on the map. */
export function openDraftLocationEditor(
  navigation: Pick<Navigation, 'isFocused' | 'push' | 'setParams'>,
  action: BookingAction,
  field: keyof BookingPoints,
  { confirm = false } = {},
): void {
  if (!mayEdit(navigation, action)) return;
  if (confirm && !bookingLocationPoint(useBookingStore.getState(), field)) return;

  const confirmStep = field === 'pickup' ? 'confirmPickup' : 'confirmDropoff';
  navigation.setParams({ locationEditField: field });
  navigation.push('RiderLocationPicker', {
    autoFocus: !confirm,
    source: 'booking',
    activeField: field,
    initialStep: confirm ? confirmStep : 'search',
  });
}

/**
 * Returns to the location picker from which the rider came. If there is none, a picker replaces this screen: if it were
 * put on top, its back button would lead here again instead of home.
 */
export function returnToPlaces(
  navigation: Pick<Navigation, 'isFocused' | 'getState' | 'goBack' | 'replace'>,
  action: BookingAction,
  editedLast?: keyof BookingPoints,
): void {
  if (!mayEdit(navigation, action)) return;
  const { routes, index } = navigation.getState();
  if (routes[index - 1]?.name === 'RiderLocationPicker') {
    navigation.goBack();
  } else {
    const isKnown = editedLast && bookingLocationPoint(useBookingStore.getState(), editedLast);
    navigation.replace('RiderLocationPicker', { source: 'booking', activeField: isKnown ? editedLast : 'dropoff' });
  }
  pausePresses(); // the picker has a button on the same spot that leads home and drops the draft
}

const mayEdit = ({ isFocused }: Pick<Navigation, 'isFocused'>, { isBlocked }: BookingAction) =>
  !isBlocked() && isFocused() && mayBook();
