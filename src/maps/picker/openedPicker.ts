import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import type { useLocationPickerAddress } from '../location/useLocationPickerAddress';
import { type PickerMode, type PickerParams, pickerModeOf, pickerStart } from './pickerModel';
import { createPickerStore } from './pickerStore';

export type PickerNavigation = NativeStackNavigationProp<RiderRoutes, 'RiderLocationPicker'>;

/** What all parts of an opened picker share. */
export type OpenedPicker = ReturnType<typeof openPicker>;

/** How long the transition to another screen takes. */
export const HAND_OFF_MS = 800;

export function openPicker(
  params: PickerParams,
  navigation: PickerNavigation,
  /** Looks up one address at a time: a new lookup ends the previous one. */
  addresses: ReturnType<typeof useLocationPickerAddress>,
) {
  const mode = pickerModeOf(params);
  const state = createPickerStore(pickerStart(params, mode, changedRide(mode), useBookingStore.getState()));
  let actions = 0;
  let leavingUntil = 0;
  let preset = params.confirmPickupAfterPresetDropoff && !mode.isFromBooking ? params.presetDropoff : null;

  /** Returns a check that is true as long as the rider does nothing else and still sees the picker. */
  const sinceNow = () => {
    const own = actions;
    return () => own === actions && navigation.isFocused();
  };

  return {
    ...state,
    mode,
    navigation,
    addresses,
    sinceNow,

    /** Called when the rider does something: results of earlier requests are then ignored. Returns `sinceNow()`. */
    beginAction() {
      actions += 1;
      return sinceNow();
    },

    /** Opens another screen. For a moment `isLeaving` is true, so that a second tap does nothing here. */
    leave(navigate: () => void) {
      leavingUntil = Date.now() + HAND_OFF_MS;
      navigate();
    },
    isLeaving: () => Date.now() < leavingUntil,
    comeBack() {
      leavingUntil = 0;
    },

    /** The drop-off that was chosen before the picker opened. Returned only once. */
    takePresetDropoff() {
      const taken = preset;
      preset = null;
      return taken;
    },
  };
}

/** The running ride that the picker changes. Null if it is no longer the active ride. */
export function changedRide({ change }: PickerMode): Ride | null {
  const { activeRide } = useRideStore.getState();
  return change && activeRide?.id === change.rideId ? activeRide : null;
}

/**
 * Whether the pickup shown in the picker is to be booked. An existing booking keeps its own pickup until the rider
 * chooses another one, because the picker may show just the phone's position.
 */
export function takesShownPickup({ mode, get }: Pick<OpenedPicker, 'mode' | 'get'>): boolean {
  const isForBooking = mode.isFromBooking && !mode.change;
  return !isForBooking || get().isPickupChosen || !useBookingStore.getState().pickup;
}

/** The route as it would be booked. */
export function routeToBook(picker: Pick<OpenedPicker, 'mode' | 'get'>): BookingPoints {
  const { points } = picker.get();
  return takesShownPickup(picker) ? points : { ...points, pickup: useBookingStore.getState().pickup };
}

/**
 * Changes the destinations of the rows. The booking gets them only if there is a final one: a rider who leaves the
 * picker early must not find the booking without a destination.
 */
export function setDestinations(
  { setDestinations: show }: Pick<OpenedPicker, 'setDestinations'>,
  destinations: Omit<BookingPoints, 'pickup'>,
): void {
  show(destinations);
  if (!destinations.dropoff) return;
  const draft = useBookingStore.getState();
  draft.setIntermediateDestination(destinations.intermediateDestination);
  draft.setDropoff(destinations.dropoff);
}
