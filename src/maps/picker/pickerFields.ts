import { type OpenedPicker, setDestinations } from './openedPicker';
import type { PickerField } from './pickerModel';

export type PickerFields = ReturnType<typeof createPickerFields>;

/** What the rider can do with the address rows. */
export function createPickerFields(picker: OpenedPicker) {
  const { mode, get, addresses } = picker;

  /** Ends the lookup of the phone's address when the rider edits the pickup. */
  const forgetDeviceAddress = (field = get().activeField) => {
    if (field === 'pickup') addresses.cancel();
  };

  return {
    activateField(field: PickerField) {
      if (mode.change && mode.change.field !== field) return;
      picker.beginAction();
      forgetDeviceAddress(field);
      picker.stopEditingFavorite();
      picker.showRow(field);
    },

    type(text: string) {
      if (text === get().query) return; // the text was set by the screen, not typed
      picker.beginAction();
      forgetDeviceAddress();
      picker.typeQuery(text);
    },

    touchQuery() {
      forgetDeviceAddress();
      picker.touchQuery();
    },

    clearQuery() {
      picker.beginAction();
      forgetDeviceAddress();
      picker.emptyQuery();
    },

    /** Adds a row for another destination. A destination that is already chosen becomes the first of two. */
    addAnotherDestination() {
      const { dropoff } = get().points;
      picker.beginAction();
      if (!dropoff) return picker.addStop();
      setDestinations(picker, { intermediateDestination: dropoff, dropoff: null });
      picker.showRow('dropoff');
    },

    /** Removes the active destination. The other one stays as the only one. */
    removeActiveDestination() {
      const { points, activeField } = get();
      if (activeField === 'pickup') return;
      picker.beginAction();
      const staying = activeField === 'intermediateDestination' ? points.dropoff : points.intermediateDestination;
      setDestinations(picker, { intermediateDestination: null, dropoff: staying });
      picker.showRow('dropoff');
    },
  };
}
