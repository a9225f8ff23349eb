import { useEffect } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { canPresentPermissionPrompt } from '@/core/permissions/promptCooldown';
import type { PlacePoint } from '@/rides/record/ride';
import { helpToLocate } from '../location/ensureLocation';
import { usePickupLocation } from '../location/usePickupLocation';
import { isSamePosition } from './pickerModel';
import { type Picker, usePickerState } from './usePicker';

export type PickerPosition = ReturnType<typeof usePickerPosition>;

/**
 * Uses the phone's position as the pickup until the rider edits the pickup. `onPickup` is called when the pickup is
 * settled: after the rider has pressed for the position or, in a shortcut, once its address is known.
 */
export function usePickerPosition(picker: Picker, onPickup: (pickup: PlacePoint) => void) {
  const { mode, get, navigation, steps, fields } = picker;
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

    const take = mode.shortcut ? onPickup : picker.takeDevicePosition;
    if (place.address || !mode.shortcut) take(place);
    if (!place.address) findAddress(place, (address) => take({ lat, lng, address }));
  };

  const findAddress = (at: LatLng, onResolved: (address: string) => void) => {
    const isUntouched = mode.shortcut ? picker.sinceNow() : navigation.isFocused;
    picker.addresses.run(at, {
      current: () => get().isPickupFollowingDevice && isSamePosition(getPoint(), at) && isUntouched(),
      onResolved,
      onManual: () => fields.activateField('pickup'),
    });
  };

  /** Resolves with the first usable position. Better ones that follow move the pickup. */
  const follow = async (isAutomatic: boolean): Promise<LocationFix | null> => {
    picker.followDevice();
    const isUntouched = mode.shortcut ? picker.sinceNow() : navigation.isFocused;
    const isWanted = () => get().isPickupFollowingDevice && isUntouched();
    const point = await location.request(isWanted, isAutomatic);
    if (point || !isWanted()) return point;
    picker.reportLocationFailure();
    if (get().isAwaitingFirstFix) fields.activateField('pickup');
    return null;
  };

  return {
    locating,
    recovering,
    getPoint,
    waitForPoint,
    cancel,

    /** Called when the picker is shown. The rider has not pressed for the position. */
    begin() {
      picker.hideCurrentLocation();
      follow(true);
    },

    async useCurrentLocationAsPickup() {
      if (locating) return;
      const isCurrent = picker.beginAction();
      const mayAsk = canPresentPermissionPrompt('location'); // read before this press shows a prompt itself
      let point = await follow(false);
      if (!point && isCurrent() && (await helpToLocate(await mayAsk, isCurrent))) {
        cancel(); // this search may know only the approximate position
        point = await follow(false);
      }
      if (!point || mode.shortcut || !isCurrent()) return; // in a shortcut `onFix` calls `onPickup`
      onPickup(get().points.pickup ?? { lat: point.lat, lng: point.lng, address: '' });
    },
  };
}
