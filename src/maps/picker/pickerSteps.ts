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
  /** Ask the rider if they drag the pin far from the chosen place. */
  guardsAnchor?: boolean;
  terminal?: AirportTerminal;
}

/** Leads from the search to the map and back. */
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

  /** Looks up the address at the pin. */
  const resolveAddress = async () => {
    const { pin } = get();
    if (!pin) return;
    const isWatched = () => picker.navigation.isFocused() && appState() === 'active';
    const unsettle = () => changePin({ address: '', isSettling: true });
    unsettle();
    await addresses.run(pin, {
      current: () => isWatched() && get().step === 'map' && isSamePosition(get().pin, pin),
      onStart: unsettle, // called again if the rider tries again
      onResolved: (address) =>
        changePin({ address: pin.terminal ? airportPinAddress(pin.terminal, address) : address }),
      // if the rider has left the screen or the app, the lookup starts again when they return
      onSettled: () => isWatched() && changePin({ isSettling: false }),
      onManual: () => returnToSearch(pin.field),
    });
  };

  /** Returns from the map to the search. The place where the rider has put the pin becomes the point of its row. */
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

    // On a slow network the address may arrive when the rider is already at the next row or its map.
    const before = get().points[field];
    const isLeftAlone = () => get().activeField !== field && get().points[field] === before;
    addresses.run(placed, {
      current: () => isCurrent() || isLeftAlone(),
      onResolved: (address) => {
        if (isCurrent()) show({ ...placed, address });
        else picker.choosePoint(field, { ...placed, address });
      },
      onManual: () => undefined, // the rider can already type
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
