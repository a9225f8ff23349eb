import { Keyboard } from 'react-native';
import { appState } from '@/platform/appState';
import type { PlacePoint } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { type AirportTerminal, airportPinAddress } from '../places/airportTerminals';
import { searchBias } from '../places/vietnamArea';
import { isSamePosition, type PickerField, type PickerPin, placedPin } from './pickerModel';
import type { Picker } from './usePicker';

export type PickerSteps = ReturnType<typeof usePickerSteps>;

interface MapOptions {
  /** Asks the rider who drags the pin far away from the chosen place. */
  guardsAnchor?: boolean;
  terminal?: AirportTerminal;
}

/** The ways between the search and the map. */
export function usePickerSteps(picker: Picker) {
  const { mode, get, set, addresses } = picker;

  const changePin = (change: Partial<PickerPin>) => {
    const { pin } = get();
    if (pin) set({ pin: { ...pin, ...change } });
  };

  const openConfirmMap = (field: PickerField, point: PlacePoint, options: MapOptions = {}) => {
    picker.beginAction();
    addresses.cancel();
    Keyboard.dismiss();
    const pin = placedPin(field, point, options);
    const address = pin.terminal ? airportPinAddress(pin.terminal, pin.address) : pin.address;
    set({
      step: 'map',
      pin: { ...pin, address, anchor: { ...pin.anchor, address } },
      query: '',
      isQueryTyped: false,
      isPickupFollowingDevice: false,
      isAwaitingFirstFix: false,
    });
    if (!address) resolveAddress();
  };

  /** Finds out what stands at the pin. */
  const resolveAddress = async () => {
    const { pin } = get();
    if (!pin) return;
    const isWatched = () => picker.navigation.isFocused() && appState() === 'active';
    const unsettle = () => changePin({ address: '', isSettling: true });
    unsettle();
    await addresses.run(pin, {
      current: () => isWatched() && get().step === 'map' && isSamePosition(get().pin, pin),
      onStart: unsettle, // once more when the rider tries again
      onResolved: (address) =>
        changePin({ address: pin.terminal ? airportPinAddress(pin.terminal, address) : address }),
      onSettled: () => isWatched() && changePin({ isSettling: false }), // else it begins again when the rider is back
      onManual: () => returnToSearch(pin.field),
    });
  };

  /** Back to typing. What the rider has placed on the map becomes the row's point. */
  const returnToSearch = (field: PickerField) => {
    const { step, pin, points, focusRequest } = get();
    const isTakenOver =
      step === 'map' && !mode.shortcut && pin?.field === field && (field === 'pickup' || pin.isMovedByRider);
    const placed = isTakenOver ? { lat: pin.lat, lng: pin.lng, address: pin.isSettling ? '' : pin.address } : null;
    const isUnnamed = isTakenOver && pin.isSettling;

    const isCurrent = picker.beginAction();
    addresses.cancel();
    if (!mode.change) useRideStore.getState().clearEstimates();
    const point = placed?.address ? placed : points[field];
    set({
      step: 'search',
      points: { ...points, [field]: point },
      activeField: field,
      query: point?.address.trim() ?? '',
      isQueryTyped: false,
      focusRequest: focusRequest + 1,
      isAwaitingFirstFix: false,
      ...(field === 'pickup' && { isPickupFollowingDevice: false, offersCurrentLocation: true }),
    });
    if (!placed || !isUnnamed) return;

    addresses.run(placed, {
      current: isCurrent,
      onResolved(address) {
        picker.setPoint(field, { ...placed, address });
        set({ query: address, focusRequest: get().focusRequest + 1 });
      },
      onManual: () => undefined, // the rider already types
    });
  };

  /** Without an address of its own a stop is chosen by its name; the map would open on somebody else's place. */
  const canChooseOnMap = (field: PickerField, stop: PlacePoint | null) =>
    field !== 'intermediateDestination' || mode.shortcut !== null || Boolean(stop?.address);

  const openChooseOnMap = () => {
    const { activeField, points } = get();
    const own = points[activeField];
    const near = points.pickup ?? searchBias(useBookingStore.getState().pickup);
    const { lat, lng } = own ?? near;
    const address = own?.address ?? '';
    openConfirmMap(activeField, { lat, lng, address }, { guardsAnchor: address.trim() !== '' });
  };

  return { openConfirmMap, resolveAddress, returnToSearch, canChooseOnMap, openChooseOnMap, changePin };
}
