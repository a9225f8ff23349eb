/*
 * Every place, whether chosen by name, preset, confirmed on the map or found by the phone, goes
 * through settle. It asks nextStep where the place leads, refuses final places that lie too close
 * to another point, then stores the place with take and moves the rider with lead. A change to a
 * running ride branches off before anything is stored. Waiting for the phone's position is guarded
 * by the check that beginAction returns, so an outdated wait ends without moving the rider.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Keyboard } from 'react-native';
import { showAlert } from '@/platform/alert';
import { afterInteractions } from '@/platform/interactions';
import type { PlacePoint } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import {
  type AirportTerminal,
  airportTerminalFromPinAddress,
  tanSonNhatSearchIntent,
} from '../places/airportTerminals';
import type { LabelledPlace } from '../places/storedPlaces';
import { type NextStep, nextStep, type SettledPlace } from './nextStep';
import { changedRide, routeToBook, setDestinations, takesShownPickup } from './openedPicker';
import { remember } from './pickerBooking';
import { isPinConfirmable, isSamePosition, type PickerField } from './pickerModel';
import { validateRoutePointSpacing } from './routePointSpacing';
import type { Picker } from './usePicker';
import { usePickerPosition } from './usePickerPosition';
import { useRideLocationChange } from './useRideLocationChange';

export type PickerCourse = ReturnType<typeof usePickerCourse>;

const UNNAMED: Record<PickerField, string> = {
  pickup: 'Điểm đón',
  intermediateDestination: 'Điểm đến 1',
  dropoff: 'Điểm đến',
};

/**
 * The terminal itself is kept for the map; nextStep only learns whether there is one.
 */
interface Settled extends Omit<SettledPlace, 'isTerminal'> {
  place: PlacePoint;
  terminal?: AirportTerminal;
}

/** Takes over each place that the rider settles on, and leads them to the next step. */
export function usePickerCourse(picker: Picker) {
  const { mode, get, navigation, steps, fields, booking } = picker;
  const [isAwaitingPickup, setAwaitingPickup] = useState(false);
  const position = usePickerPosition(picker, (place) => settle({ field: 'pickup', place, by: 'phone' }));
  // The active ride is passed only if its id is that of the ride being changed; otherwise the hook
  // gets null.
  const change = useRideLocationChange(
    mode.change?.field,
    useRideStore(({ activeRide }) => (activeRide && activeRide.id === mode.change?.rideId ? activeRide : null)),
    {
      onChanged(ride) {
        booking.takePointsOf(ride);
        booking.returnToBooking();
      },
      onTooLate: booking.returnToBooking,
      // A place stops being the current selection as soon as the pin is settling again or stands
      // elsewhere.
      isCurrentSelection: (place) => get().pin?.isSettling === false && isSamePosition(get().pin, place),
    },
  );

  function settle(settled: Settled): void {
    const { field, place, by, terminal } = settled;
    // The phone's position and the preset arrive on their own time, possibly when the rider has
    // left or another screen is in front.
    if (picker.isLeaving() || !navigation.isFocused()) return;
    const points = { ...get().points, [field]: place };
    // nextStep sees the rows as if the place were already in them. The store is still untouched,
    // so a refusal below leaves the rows as they were.
    const rows = { ...get(), points, isPickupChosen: takesShownPickup(picker) };
    const next = nextStep(mode, rows, { field, by, isTerminal: terminal !== undefined });
    if (next.to === 'firstDestination') {
      askForFirstDestination();
      return;
    }
    // A drop-off chosen by name is not final and skips the spacing check here; the same drop-off
    // confirmed on the map is checked.
    const isFinal = by === 'map' || mode.shortcut !== null; // if not, the rider confirms it on the map first
    if (isFinal && !hasSpaceFor(field, place)) return; // an alert has said why
    if (next.to === 'rideChange') {
      changeRide(place);
      return;
    }
    // Begun only after the refusals, so a refused place does not count as a new action.
    const isCurrent = picker.beginAction();
    // Must come before lead, because lookAtPickup reads the pickup from the stored rows.
    take(settled);
    lead(next, settled, isCurrent);
  }

  const lead = (next: NextStep, { field, place, terminal }: Settled, isCurrent: () => boolean) => {
    switch (next.to) {
      case 'map':
        // When the next field is not the one just settled, the map opens on the pickup: a drop-off
        // chosen by name can lead there.
        if (next.field === field) steps.openConfirmMap(field, place, { guardsAnchor: true, terminal });
        else lookAtPickup(isCurrent);
        break;
      case 'search':
        goToRow(next.field);
        break;
      case 'missingPickup':
        showAlert('Chưa có điểm đón', 'Vui lòng chọn điểm đón trước khi tiếp tục.');
        goToRow('pickup');
        break;
      case 'newBooking':
        Keyboard.dismiss();
        booking.finishToBooking(next.pickup, next.dropoff, field);
        break;
      case 'sameBooking':
        booking.finishToSameBooking();
    }
  };

  /** Writes the place into its row; one that was confirmed on the map also into the booking. */
  const take = ({ field, place, by }: Settled) => {
    if (mode.shortcut) picker.stopFollowingDevice();
    // A place not yet confirmed on the map changes only the picker's row, and so does any place of
    // a shortcut.
    if (mode.shortcut || by !== 'map') picker.choosePoint(field, place);
    else if (field === 'pickup') {
      picker.choosePoint(field, place);
      if (mode.isFromBooking) useBookingStore.getState().setPickup(place);
    } else {
      const { intermediateDestination, dropoff } = get().points;
      // Both destinations are handed over together, with the new place replacing the one in its
      // own row.
      setDestinations(picker, { intermediateDestination, dropoff, [field]: place });
      if (field === 'intermediateDestination') remember(field, place);
    }
  };

  const askForFirstDestination = () => {
    if (mode.shortcut) fields.activateField('intermediateDestination');
    else showAlert('Chọn điểm đến 1', 'Vui lòng chọn điểm đến 1 trước khi nhập điểm đến 2.');
  };

  const hasSpaceFor = (field: PickerField, place: PlacePoint) => {
    // The ride is passed only for a changed drop-off. Once its status is ON_RIDE the pickup is
    // ignored, so a drop-off 20 m from the pickup is accepted; otherwise the 100 m rule includes
    // the pickup.
    const ride = mode.change?.field === 'dropoff' ? changedRide(mode) : null;
    return validateRoutePointSpacing({ ...routeToBook(picker), [field]: place }, ride);
  };

  const changeRide = (place: PlacePoint) => {
    // The active ride can be gone by the time the rider confirms, so it is looked up again here.
    if (changedRide(mode)) change.confirmChange(place);
    else showAlert('Không tìm thấy chuyến', 'Vui lòng quay lại màn chuyến và thử lại.');
  };

  const goToRow = (field: PickerField) =>
    get().step === 'map' ? steps.returnToSearch(field) : fields.activateField(field);

  /** Shows the pickup on the map. If the phone is still looking for its position, waits for that. */
  const lookAtPickup = async (isCurrent: () => boolean) => {
    // While the phone is being located, a shown pickup that is not yet fixed may still be
    // replaced, so it is not taken as known.
    const mayChange = position.locating && takesShownPickup(picker);
    const known = mayChange ? null : (get().points.pickup ?? position.getPoint());
    setAwaitingPickup(!known);
    const found = known ?? (await position.waitForPoint());
    setAwaitingPickup(false);
    // The rider may have chosen something else during the wait; the waiting state has been reset
    // by then in either case.
    if (!isCurrent()) return;
    const pickup = get().points.pickup ?? (found && { lat: found.lat, lng: found.lng, address: '' });
    if (pickup) return steps.openConfirmMap('pickup', pickup, { guardsAnchor: true });
    picker.reportLocationFailure();
    goToRow('pickup');
  };

  /** If the text names the airport but no terminal, offers the terminals and returns true. */
  const offerAirportChoices = (label: string): boolean => {
    const isTerminalMissing = tanSonNhatSearchIntent(label) && !airportTerminalFromPinAddress(label);
    // An edited favorite may keep the general airport name, so no terminals are offered for it.
    if (get().editedFavorite || !isTerminalMissing) return false;
    picker.beginAction();
    Keyboard.dismiss();
    picker.typeQuery(label);
    return true;
  };

  const applyPreset = useEffectEvent(() => {
    const place = picker.takePresetDropoff();
    if (place) settle({ field: 'dropoff', place, by: 'name' });
  });
  // The empty list makes this run once per mount, while the effect event still sees the values of
  // the latest render.
  useEffect(() => afterInteractions(() => applyPreset()), []); // by then the search for the phone's position has begun

  return {
    position,
    change,
    isAwaitingPickup,
    offerAirportChoices,

    applyActiveAddressChoice({ lat, lng, label }: LabelledPlace) {
      if (picker.isLeaving() || offerAirportChoices(label)) return;
      const field = get().activeField;
      settle({ field, place: { lat, lng, address: label.trim() || UNNAMED[field] }, by: 'name' });
    },

    selectAirportTerminal(terminal: AirportTerminal) {
      Keyboard.dismiss();
      const place = { lat: terminal.lat, lng: terminal.lng, address: terminal.label };
      settle({ field: get().activeField, place, by: 'name', terminal });
    },

    confirmPin() {
      const { pin } = get();
      // Also ignores a second tap while a ride change is under way.
      if (!pin || !isPinConfirmable(pin) || change.busy) return;
      const { field, lat, lng, address, terminal } = pin;
      settle({ field, place: { lat, lng, address: address.trim() }, by: 'map', terminal });
    },
  };
}
