/*
 * Turns a chosen address or airport terminal into a point and decides where it leads. A shortcut
 * hands the point off at once, a pickup or first destination opens on the map, and a drop-off
 * usually leads on to confirming the pickup. That last path may wait for the phone's position, so
 * it checks afterwards that the rider has not moved on.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Keyboard } from 'react-native';
import { showAlert } from '@/platform/alert';
import { afterInteractions } from '@/platform/interactions';
import type { PlacePoint } from '@/rides/record/ride';
import {
  type AirportTerminal,
  airportTerminalFromPinAddress,
  tanSonNhatSearchIntent,
} from '../places/airportTerminals';
import type { LabelledPlace } from '../places/storedPlaces';
import { isStopMissing, type PickerField } from './pickerModel';
import type { Picker } from './usePicker';
import type { PickerHandOff } from './usePickerHandOff';
import type { PickerPosition } from './usePickerPosition';
import type { PickerSteps } from './usePickerSteps';

export type PickerChoices = ReturnType<typeof usePickerChoices>;

/**
 * Stands in for a blank label, so a pickup labelled with spaces only gets the address 'Điểm đón'.
 */
const UNNAMED: Record<PickerField, string> = {
  pickup: 'Điểm đón',
  intermediateDestination: 'Điểm đến 1',
  dropoff: 'Điểm đến',
};

/** Where a chosen place leads to. */
export function usePickerChoices(
  picker: Picker,
  steps: PickerSteps,
  handOff: PickerHandOff,
  position: Pick<PickerPosition, 'getPoint' | 'waitForPoint'>,
) {
  const { mode, get, set } = picker;
  const [isAwaitingPickup, setAwaitingPickup] = useState(false);

  const showOnMap = (field: PickerField, point: PlacePoint, terminal?: AirportTerminal) => {
    picker.setPoint(field, point);
    steps.openConfirmMap(field, point, { guardsAnchor: true, terminal });
  };

  const askForFirstDestination = () =>
    showAlert('Chọn điểm đến 1', 'Vui lòng chọn điểm đến 1 trước khi nhập điểm đến 2.');

  /** "The airport" is no place to meet: answers true when the rider has to say which terminal. */
  const offerAirportChoices = (label: string): boolean => {
    // A label that already identifies a terminal passes through as an ordinary place, as does any
    // label while a favorite is edited.
    const isTerminalOpen = tanSonNhatSearchIntent(label) && !airportTerminalFromPinAddress(label);
    if (get().editedFavorite || !isTerminalOpen) return false;
    picker.beginAction();
    Keyboard.dismiss();
    set({ query: label, isQueryTyped: true });
    return true;
  };

  /** Next the rider confirms the pickup, which may still be on its way from the phone. */
  const applyDropoffChoice = async (dropoff: PlacePoint) => {
    if (isStopMissing(get())) return askForFirstDestination();
    // Taken before the wait below, so that a late position cannot pull the rider away from a newer
    // action.
    const isCurrent = picker.sinceNow();
    picker.setPoint('dropoff', dropoff);
    // With the pickup already known from the booking, the drop-off itself is what remains to be
    // confirmed.
    if (mode.isFromBooking && get().points.pickup) return showOnMap('dropoff', dropoff);

    set({ query: dropoff.address, isQueryTyped: false });
    const known = get().points.pickup ?? position.getPoint();
    setAwaitingPickup(!known);
    const found = known ?? (await position.waitForPoint());
    // Reset before the check for a newer action, or the waiting state would stay on after an
    // abandoned wait.
    setAwaitingPickup(false);
    if (!isCurrent()) return;
    // Read again, because a pickup may have been set during the wait; it takes precedence over the
    // phone's position.
    const pickup = get().points.pickup ?? (found && { lat: found.lat, lng: found.lng, address: '' });
    if (pickup) return steps.openConfirmMap('pickup', pickup, { guardsAnchor: true });
    set({ hasLocationFailed: true });
    steps.returnToSearch('pickup');
  };

  const applyPreset = useEffectEvent(() => {
    const preset = picker.takePresetDropoff();
    if (preset) applyDropoffChoice(preset);
  });
  useEffect(() => afterInteractions(() => applyPreset()), []); // by then the phone's position is being looked for

  return {
    isAwaitingPickup,
    offerAirportChoices,

    applyActiveAddressChoice({ lat, lng, label }: LabelledPlace) {
      // The airport check comes before any point is made: the label becomes the query and the
      // rider picks a terminal from there.
      if (picker.isLeaving() || offerAirportChoices(label)) return;
      const { activeField: field } = get();
      const point = { lat, lng, address: label.trim() || UNNAMED[field] };
      picker.beginAction();
      if (mode.shortcut) handOff.acceptShortcutPoint(field, point);
      else if (field === 'dropoff') applyDropoffChoice(point);
      else showOnMap(field, point);
    },

    selectAirportTerminal(terminal: AirportTerminal) {
      if (picker.isLeaving()) return;
      const { activeField: field } = get();
      // A terminal does not go through applyDropoffChoice, so the missing first destination has to
      // be caught here too.
      if (field === 'dropoff' && isStopMissing(get())) return askForFirstDestination();
      Keyboard.dismiss();
      const point = { lat: terminal.lat, lng: terminal.lng, address: terminal.label };
      if (mode.shortcut) handOff.acceptShortcutPoint(field, point);
      else showOnMap(field, point, terminal);
    },
  };
}
