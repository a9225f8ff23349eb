/*
 * Builds one picker per screen and lets components subscribe to parts of its state. The opened
 * picker comes first, because the fields, steps and booking all work on it, and the booking also
 * needs the fields.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLocationPickerAddress } from '../location/useLocationPickerAddress';
import { openPicker, type PickerNavigation } from './openedPicker';
import { createPickerBooking } from './pickerBooking';
import { createPickerFields } from './pickerFields';
import type { PickerParams, PickerState } from './pickerModel';
import { createPickerSteps } from './pickerSteps';

export type Picker = ReturnType<typeof createPicker>;

/** The picker of a screen, created when the screen opens. */
export function usePicker(params: PickerParams, navigation: PickerNavigation): Picker {
  const addresses = useLocationPickerAddress();
  // The initializer runs on the first render only, so later params or navigation objects do not
  // reach the picker.
  const [picker] = useState(() => createPicker(params, navigation, addresses));
  return picker;
}

function createPicker(...opening: Parameters<typeof openPicker>) {
  const opened = openPicker(...opening);
  const fields = createPickerFields(opened);
  return {
    ...opened,
    fields,
    steps: createPickerSteps(opened),
    booking: createPickerBooking(opened, fields),
  };
}

/** Reads one value of the picker's state. */
export function usePickerState<Value>(picker: Picker, select: (state: PickerState) => Value): Value {
  // Select a value held in the state: a newly built object counts as a change.
  return useStore(picker.store, select);
}
