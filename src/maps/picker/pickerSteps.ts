import { Keyboard } from 'react-native';
import { appState } from '@/platform/appState';
import type { PlacePoint } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { type AirportTerminal, airportPinAddress } from '../places/airportTerminals';
import { searchBias } from '../places/vietnamArea';
import type { OpenedPicker } from './openedPicker';
import { isSamePosition, type PickerField, placedPin } from './pickerModel';

interface MapOptions {
  /** Asks the rider who drags the pin far away from the chosen place. */
  guardsAnchor?: boolean;
  terminal?: AirportTerminal;
}

/** The ways between the search and the map. */
export function createPickerSteps(picker: OpenedPicker) {
  const { mode, get, addresses, changePin } = picker;

  const openConfirmMap = (field: PickerField, point: PlacePoint, options: MapOptions = {}) => {
    picker.beginAction();
    Keyboard.dismiss();
    const pin = placedPin(field, point, options);
    const address = pin.terminal ? airportPinAddress(pin.terminal, pin.address) : pin.address;
    picker.showMap({ ...pin, address, anchor: { ...pin.anchor, address } });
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

  /** From the map back to typing. What the rider has placed there becomes the row's point. */
  const returnToSearch = (field: PickerField) => {
    const { pin } = get();
    const isTakenOver = !mode.shortcut && pin?.field === field && (field === 'pickup' || pin.isMovedByRider);
    const placed = isTakenOver ? { lat: pin.lat, lng: pin.lng, address: pin.isSettling ? '' : pin.address } : null;

    const isCurrent = picker.beginAction();
    addresses.cancel();
    if (!mode.change) useRideStore.getState().clearEstimates();
    const show = (place: PlacePoint) => {
      picker.choosePoint(field, place);
      picker.showRow(field, place);
    };
    if (placed?.address) show(placed);
    else picker.showRow(field);
    if (!placed || !pin?.isSettling) return;

    // On a slow network the rider may already be at the next row, or at its map.
    const before = get().points[field];
    const isLeftAlone = () => get().activeField !== field && get().points[field] === before;
    addresses.run(placed, {
      current: () => isCurrent() || isLeftAlone(),
      onResolved: (address) => {
        if (isCurrent()) show({ ...placed, address });
        else picker.choosePoint(field, { ...placed, address });
      },
      onManual: () => undefined, // the rider already types
    });
  };

  const openChooseOnMap = () => {
    const { activeField, points } = get();
    const own = points[activeField];
    const near = points.pickup ?? searchBias(useBookingStore.getState().pickup);
    const { lat, lng } = own ?? near;
    const address = own?.address ?? '';
    openConfirmMap(activeField, { lat, lng, address }, { guardsAnchor: address.trim() !== '' });
  };

  return { openConfirmMap, resolveAddress, returnToSearch, openChooseOnMap };
}
