import { createStore } from 'zustand';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { PlacePoint } from '@/rides/record/ride';
import type { FavoriteDestination } from '../places/favoriteDestinations';
import type { PickerField, PickerPin, PickerState } from './pickerModel';

/** The picker's state and every way to change it. Nothing here sends requests, navigates or changes the booking. */
export function createPickerStore(start: PickerState) {
  const store = createStore<PickerState>(() => start);
  const { getState: get, setState: set } = store;

  /** Puts the cursor into a row, behind this text. */
  const cursorIn = (field: PickerField, query: string) => ({
    activeField: field,
    query,
    isQueryTyped: false,
    focusRequest: get().focusRequest + 1,
  });
  /** Once the rider edits the pickup, the phone's position no longer replaces it, but is offered in the list. */
  const manualPickup = (field = get().activeField) =>
    field === 'pickup' && { isPickupFollowingDevice: false, offersCurrentLocation: true };
  const withPoint = (field: PickerField, point: PlacePoint | null) => ({ points: { ...get().points, [field]: point } });

  return {
    store,
    get,

    /** Shows the search, with the cursor in this row. */
    showRow(field: PickerField, point = get().points[field]) {
      set({
        step: 'search',
        ...withPoint(field, point),
        ...cursorIn(field, point?.address.trim() ?? ''),
        isAwaitingFirstFix: false,
        offersCurrentLocation: false,
        ...manualPickup(field),
        ...(field === 'pickup' && { tab: 'recent' }),
      });
    },
    typeQuery: (text: string) => set({ query: text, isQueryTyped: true, ...manualPickup() }),
    emptyQuery: () => set({ ...cursorIn(get().activeField, ''), ...manualPickup() }),
    touchQuery: () => set({ ...manualPickup() }),

    setPoint: (field: PickerField, point: PlacePoint) => set(withPoint(field, point)),
    /** Sets the place that the rider has chosen. Its address replaces the typed text. */
    choosePoint: (field: PickerField, point: PlacePoint) =>
      set({
        ...withPoint(field, point),
        ...(field === get().activeField && { query: point.address, isQueryTyped: false }),
        ...(field === 'pickup' && { hasLocationFailed: false, isPickupChosen: true }),
      }),
    setPoints: (points: BookingPoints) => set({ points, isAddingStop: false }),
    setDestinations: (destinations: Omit<BookingPoints, 'pickup'>) =>
      set({ points: { ...get().points, ...destinations }, isAddingStop: false }),
    /** Shows an empty row for the first of two destinations. A text that the rider is typing moves there. */
    addStop() {
      const { activeField, isQueryTyped, query } = get();
      const isTyping = isQueryTyped && activeField === 'dropoff';
      set({
        ...cursorIn('intermediateDestination', isTyping ? query : ''),
        isQueryTyped: isTyping,
        isAddingStop: true,
        offersCurrentLocation: false,
      });
    },

    showMap: (pin: PickerPin) =>
      set({
        step: 'map',
        pin,
        query: '',
        isQueryTyped: false,
        isPickupFollowingDevice: false,
        isAwaitingFirstFix: false,
      }),
    hideMap: () => set({ step: 'search' }),
    changePin(change: Partial<PickerPin>) {
      const { pin } = get();
      if (pin) set({ pin: { ...pin, ...change } });
    },

    followDevice: () => set({ isPickupFollowingDevice: true }),
    stopFollowingDevice: () => set({ isPickupFollowingDevice: false }),
    hideCurrentLocation: () => set({ offersCurrentLocation: false }),
    reportLocationFailure: () => set({ hasLocationFailed: true }),
    takeDevicePosition(pickup: PlacePoint) {
      const { activeField, isQueryTyped } = get();
      const isShownInQuery = activeField === 'pickup' && !isQueryTyped;
      set({
        ...withPoint('pickup', pickup),
        hasLocationFailed: false,
        ...(isShownInQuery && { query: pickup.address }),
      });
    },

    showTab: (tab: PickerState['tab']) => set({ tab }),
    /** The next place found by a search becomes the favourite's. */
    editFavorite: (favorite: FavoriteDestination, field: PickerField) =>
      set({ editedFavorite: favorite, ...cursorIn(field, '') }),
    stopEditingFavorite: () => set({ editedFavorite: null }),
    showEditedFavorite: () => set({ editedFavorite: null, tab: 'favorite', query: '', isQueryTyped: false }),
  };
}
