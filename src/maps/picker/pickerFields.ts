import type { PickerField, PickerState } from './pickerModel';
import { type Picker, setDestinations } from './usePicker';

export type PickerFields = ReturnType<typeof usePickerFields>;

/** The address rows: which one is edited, what is typed into it, and how many destinations there are. */
export function usePickerFields(picker: Picker) {
  const { mode, get, set } = picker;

  /** The rider takes the pickup into his own hands. */
  const decideAboutPickup = (): Partial<PickerState> => {
    picker.addresses.cancel();
    return { isPickupFollowingDevice: false, offersCurrentLocation: true };
  };

  /** Puts the cursor into a row, behind its address. */
  const edit = (field: PickerField, query = get().points[field]?.address.trim() ?? '') => ({
    activeField: field,
    query,
    isQueryTyped: false,
    focusRequest: get().focusRequest + 1,
  });

  return {
    activateField(field: PickerField) {
      if (mode.change && mode.change.field !== field) return;
      picker.beginAction();
      const isPickup = field === 'pickup';
      set({
        ...edit(field),
        editedFavorite: null,
        offersCurrentLocation: false,
        ...(isPickup && { ...decideAboutPickup(), tab: 'recent' }),
      });
    },

    type(text: string) {
      const { query, activeField } = get();
      if (text === query) return; // an echo of what the screen has set
      picker.beginAction();
      set({ query: text, isQueryTyped: true, ...(activeField === 'pickup' && decideAboutPickup()) });
    },

    touchQuery() {
      if (get().activeField === 'pickup') set(decideAboutPickup());
    },

    clearQuery() {
      picker.beginAction();
      const { activeField } = get();
      set({ ...edit(activeField, ''), ...(activeField === 'pickup' && decideAboutPickup()) });
    },

    /** A destination that is already chosen becomes the first of two. */
    addAnotherDestination() {
      const { points, activeField, query, isQueryTyped } = get();
      picker.beginAction();
      set({ offersCurrentLocation: false });
      if (points.dropoff) {
        setDestinations(picker, { intermediateDestination: points.dropoff, dropoff: null });
        set(edit('dropoff', ''));
      } else {
        const isTyping = isQueryTyped && activeField === 'dropoff';
        set({ ...edit('intermediateDestination', isTyping ? query : ''), isQueryTyped: isTyping, isAddingStop: true });
      }
    },

    /** Takes the active destination away; the other one stays as the only one. */
    removeActiveDestination() {
      const { points, activeField } = get();
      if (activeField === 'pickup') return;
      picker.beginAction();
      const staying = activeField === 'intermediateDestination' ? points.dropoff : points.intermediateDestination;
      setDestinations(picker, { intermediateDestination: null, dropoff: staying });
      set({ ...edit('dropoff'), isAddingStop: false });
    },
  };
}
