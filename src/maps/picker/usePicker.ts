import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useMemo, useState } from 'react';
import { createStore, useStore } from 'zustand';
import type { RiderRoutes } from '@/core/screen/routes';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { PlacePoint, Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { useLocationPickerAddress } from '../location/useLocationPickerAddress';
import {
  type PickerField,
  type PickerMode,
  type PickerParams,
  type PickerState,
  pickerModeOf,
  pickerStart,
} from './pickerModel';

type Navigation = NativeStackNavigationProp<RiderRoutes, 'RiderLocationPicker'>;

/** What all parts of an opened picker work with. */
export interface Picker extends ReturnType<typeof createPicker> {
  navigation: Navigation;
  /** Names one point at a time: a new lookup ends the one before. */
  addresses: ReturnType<typeof useLocationPickerAddress>;
}

export function usePicker(params: PickerParams, navigation: Navigation): Picker {
  const addresses = useLocationPickerAddress();
  const [picker] = useState(() => createPicker(params, navigation));
  return useMemo(() => ({ ...picker, navigation, addresses }), [picker, navigation, addresses]);
}

/** The one value of the picker that is drawn. */
export function usePickerState<Value>(picker: Picker, select: (state: PickerState) => Value): Value {
  return useStore(picker.store, select);
}

/** The running ride that the picker changes, while the rider still looks at it. */
export function changedRide({ change }: PickerMode): Ride | null {
  const { activeRide } = useRideStore.getState();
  return change && activeRide?.id === change.rideId ? activeRide : null;
}

/** How long the way to another screen takes. */
export const HAND_OFF_MS = 800;

function createPicker(params: PickerParams, navigation: Navigation) {
  const mode = pickerModeOf(params);
  const draft = useBookingStore.getState();
  const store = createStore<PickerState>(() => pickerStart(params, mode, changedRide(mode), draft));
  let actions = 0;
  let leavingUntil = 0;
  let preset = params.confirmPickupAfterPresetDropoff && !mode.isFromBooking ? params.presetDropoff : null;

  /** Tells whether the rider has done nothing since, and still sees the picker. */
  const sinceNow = () => {
    const own = actions;
    return () => own === actions && navigation.isFocused();
  };

  return {
    mode,
    store,
    get: store.getState,
    set: (change: Partial<PickerState>) => store.setState(change),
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

    setPoint(field: PickerField, point: PlacePoint | null) {
      store.setState(({ points }) => ({ points: { ...points, [field]: point } }));
    },
  };
}

/**
 * The route as it would be booked. From the booking screen that is the pickup already confirmed there: the one shown
 * here may be just where the phone is.
 */
export function routeToBook({ mode, get }: Picker): BookingPoints {
  const { points } = get();
  const confirmed = mode.isFromBooking && !mode.change ? useBookingStore.getState().pickup : null;
  return { ...points, pickup: confirmed ?? points.pickup };
}

/**
 * Changes the destinations of the rows. The booking follows once there is a final one: without it, a rider who leaves the
 * picker would find the booking without a destination.
 */
export function setDestinations(picker: Picker, destinations: Omit<BookingPoints, 'pickup'>): void {
  picker.set({ points: { ...picker.get().points, ...destinations } });
  if (!destinations.dropoff) return;
  const draft = useBookingStore.getState();
  draft.setIntermediateDestination(destinations.intermediateDestination);
  draft.setDropoff(destinations.dropoff);
}
