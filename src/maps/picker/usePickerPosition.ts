import { useEffect } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import type { PlacePoint } from '@/rides/record/ride';
import { usePickupLocation } from '../location/usePickupLocation';
import { isSamePosition } from './pickerModel';
import { type Picker, usePickerState } from './usePicker';
import type { PickerFields } from './usePickerFields';
import type { PickerHandOff } from './usePickerHandOff';
import type { PickerSteps } from './usePickerSteps';

export type PickerPosition = ReturnType<typeof usePickerPosition>;

/** The phone's position as the pickup, until the rider decides about the pickup. */
export function usePickerPosition(
  picker: Picker,
  steps: PickerSteps,
  fields: PickerFields,
  { acceptShortcutPoint }: PickerHandOff,
) {
  const { mode, get, set, navigation } = picker;
  const location = usePickupLocation({ onFix: ({ coords }) => onFix(coords) });
  const { cancel, getPoint, waitForPoint, locating, recovering } = location;

  const isFollowing = usePickerState(picker, (state) => state.isPickupFollowingDevice);
  useEffect(() => {
    if (!isFollowing) cancel();
  }, [isFollowing, cancel]);

  const onFix = ({ lat, lng }: LocationFix) => {
    const { isPickupFollowingDevice, isAwaitingFirstFix, points } = get();
    if (!isPickupFollowingDevice) return;
    const known = isSamePosition(points.pickup, { lat, lng }) ? points.pickup?.address : '';
    const place = { lat, lng, address: known ?? '' };
    if (isAwaitingFirstFix) return steps.openConfirmMap('pickup', { lat, lng, address: '' });

    const take = mode.shortcut ? (named: PlacePoint) => acceptShortcutPoint('pickup', named) : showAsPickup;
    if (place.address || !mode.shortcut) take(place);
    if (!place.address) findAddress(place, (address) => take({ lat, lng, address }));
  };

  const showAsPickup = (pickup: PlacePoint) => {
    const { activeField, isQueryTyped } = get();
    picker.setPoint('pickup', pickup);
    set({ hasLocationFailed: false, ...(activeField === 'pickup' && !isQueryTyped && { query: pickup.address }) });
  };

  const findAddress = (at: LatLng, onResolved: (address: string) => void) => {
    const isUntouched = mode.shortcut ? picker.sinceNow() : navigation.isFocused;
    picker.addresses.run(at, {
      current: () => get().isPickupFollowingDevice && isSamePosition(getPoint(), at) && isUntouched(),
      onResolved,
      onManual: () => steps.returnToSearch('pickup'),
    });
  };

  /** Answers the first usable position. Better ones that follow move the pickup. */
  const follow = async (isAutomatic: boolean): Promise<LocationFix | null> => {
    set({ isPickupFollowingDevice: true });
    const isUntouched = mode.shortcut ? picker.sinceNow() : navigation.isFocused;
    const isWanted = () => get().isPickupFollowingDevice && isUntouched();
    const point = await location.request(isWanted, isAutomatic);
    if (point || !isWanted()) return point;
    set({ hasLocationFailed: true });
    if (get().isAwaitingFirstFix) steps.returnToSearch('pickup');
    return null;
  };

  return {
    locating,
    recovering,
    getPoint,
    waitForPoint,
    cancel,

    /** The picker is shown, and nobody has pressed anything for it. */
    begin() {
      set({ offersCurrentLocation: false });
      follow(true);
    },

    async useCurrentLocationAsPickup() {
      if (locating) return;
      const isCurrent = picker.beginAction();
      const point = await follow(false);
      if (!point || mode.shortcut || !isCurrent()) return; // in a shortcut the position itself leads on
      set({ offersCurrentLocation: false });
      const { lat, lng } = point;
      if (mode.isFromBooking && get().points.dropoff)
        steps.openConfirmMap('pickup', { lat, lng, address: '' }, { guardsAnchor: true });
      else fields.activateField('dropoff');
    },
  };
}
