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

/** What all parts of an opened picker work with. */
export type OpenedPicker = ReturnType<typeof openPicker>;

/** How long the way to another screen takes. */
export const HAND_OFF_MS = 800;

export function openPicker(
  params: PickerParams,
  navigation: PickerNavigation,
  /** Names one point at a time: a new lookup ends the one before. */
  addresses: ReturnType<typeof useLocationPickerAddress>,
) {
  const mode = pickerModeOf(params);
  const state = createPickerStore(pickerStart(params, mode, changedRide(mode), useBookingStore.getState()));
  let actions = 0;
  let leavingUntil = 0;
  let preset = params.confirmPickupAfterPresetDropoff && !mode.isFromBooking ? params.presetDropoff : null;

  /** Tells whether the rider has done nothing since, and still sees the picker. */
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

    /** The rider does something: what was asked for before no longer counts. Answers `sinceNow()`. */
    beginAction() {
      actions += 1;
      return sinceNow();
    },

    /** Another screen takes over; for a moment a second tap must not act on this one. */
    leave(navigate: () => void) {
      leavingUntil = Date.now() + HAND_OFF_MS;
      navigate();
    },
    isLeaving: () => Date.now() < leavingUntil,
    comeBack() {
      leavingUntil = 0;
    },

    /** A drop-off that counts as chosen when the picker opens; once. */
    takePresetDropoff() {
      const taken = preset;
      preset = null;
      return taken;
    },
  };
}

/** The running ride that the picker changes, while the rider still looks at it. */
export function changedRide({ change }: PickerMode): Ride | null {
  const { activeRide } = useRideStore.getState();
  return change && activeRide?.id === change.rideId ? activeRide : null;
}

/**
 * Whether the pickup shown here is the one to be booked. A booking keeps its own until the rider chooses another one: the
 * pickup shown may be just where the phone is.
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
 * Changes the destinations of the rows. The booking follows once there is a final one: without it, a rider who leaves the
 * picker would find the booking without a destination.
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
