/*
 * Refreshes the picker on each focus and winds down the position search on blur. A ride change
 * reloads its points from the ride; otherwise a resumed booking takes precedence over looking for
 * the phone's position.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffectEvent } from 'react';
import { useRideStore } from '@/rides/store/rideStore';
import { changedRide } from './openedPicker';
import { pointsFromRide } from './pickerModel';
import type { Picker } from './usePicker';
import type { PickerPosition } from './usePickerPosition';

/** What the picker does each time that the rider opens it or comes back to it. */
export function usePickerFocus(picker: Picker, position: PickerPosition): void {
  const { mode, get } = picker;

  const onShow = useEffectEvent(() => {
    picker.comeBack();
    const { activeRide, clearEstimates } = useRideStore.getState();
    if (mode.change) {
      const ride = changedRide(mode);
      if (!ride) return;
      // Points picked before leaving are overwritten by those of the ride.
      picker.setPoints(pointsFromRide(ride));
      picker.fields.activateField(mode.change.field);
      return;
    }
    if (!activeRide) clearEstimates();
    if (picker.booking.resume()) return; // the points are those of the booking, including the pickup
    const { isPickupChosen, isAwaitingFirstFix } = get();
    // A shortcut looks for the position only while its first fix is outstanding.
    if (mode.beginsWithSearch && !isPickupChosen && (!mode.shortcut || isAwaitingFirstFix)) position.begin();
  });

  const onHide = useEffectEvent(() => {
    position.cancel();
    // Before the first fix the picker goes on following the device, even when hidden.
    if (!get().isAwaitingFirstFix) picker.stopFollowingDevice();
  });

  useFocusEffect(
    useCallback(() => {
      onShow();
      return onHide;
    }, []),
  );
}
