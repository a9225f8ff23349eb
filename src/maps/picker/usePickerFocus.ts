import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffectEvent } from 'react';
import { useRideStore } from '@/rides/store/rideStore';
import { pointsFromRide } from './pickerModel';
import { changedRide, type Picker } from './usePicker';
import type { PickerFields } from './usePickerFields';
import type { PickerHandOff } from './usePickerHandOff';
import type { PickerPosition } from './usePickerPosition';

/** What the picker does each time that it comes into view. */
export function usePickerFocus(
  picker: Picker,
  fields: PickerFields,
  handOff: PickerHandOff,
  position: PickerPosition,
): void {
  const { mode, get, set } = picker;

  const onShow = useEffectEvent(() => {
    picker.comeBack();
    const { activeRide, clearEstimates } = useRideStore.getState();
    if (mode.change) {
      const ride = changedRide(mode);
      if (!ride) return;
      set({ step: 'search', points: pointsFromRide(ride), isAddingStop: false });
      fields.activateField(mode.change.field);
      return;
    }
    if (!activeRide) clearEstimates();
    if (handOff.resume()) return; // with the points of the booking, its pickup included
    if (mode.beginsWithSearch && (!mode.shortcut || get().isAwaitingFirstFix)) position.begin();
  });

  const onHide = useEffectEvent(() => {
    position.cancel();
    if (!get().isAwaitingFirstFix) set({ isPickupFollowingDevice: false });
  });

  useFocusEffect(
    useCallback(() => {
      onShow();
      return onHide;
    }, []),
  );
}
