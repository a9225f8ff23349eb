import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import { type BookingPoints, bookingLocationPoint } from '@/rides/record/bookingTypes';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { BookingAction } from '../booking/useBookingAction';
import { mayBook } from '../booking/useShownRide';

type Navigation = Pick<NativeStackNavigationProp<RiderRoutes, 'RiderBooking'>, 'isFocused' | 'push' | 'setParams'>;

/** Opens the location picker for one point of the draft: to search for another place, or to confirm it on the map. */
export function openDraftLocationEditor(
  navigation: Navigation,
  { isBlocked }: BookingAction,
  field: keyof BookingPoints,
  { confirm = false } = {},
): void {
  if (isBlocked() || !navigation.isFocused()) return;
  if (!mayBook()) return;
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
