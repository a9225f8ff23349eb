import type { PlacePoint, Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { getInitialVehicleCatalog } from '@/rides/vehicles/vehicleCatalogCache';
import { defaultBookingVehicleType } from '@/rides/vehicles/vehicleCategories';
import { addRecentDestination, addRecentPickup } from '../places/recentPlaces';
import { HAND_OFF_MS, type OpenedPicker, setDestinations, takesShownPickup } from './openedPicker';
import type { PickerFields } from './pickerFields';
import { type PickerField, pointsFromRide } from './pickerModel';

/** What each service of the home page begins a booking with. */
const SHORTCUTS = {
  car: { vehicle: 'CAR_GAS_4', list: 'car' },
  bike: { vehicle: 'BIKE', list: 'bike' },
  scheduled: { vehicle: 'CAR_GAS_4', list: 'supply' },
} as const;

/** The ways from the picker to the booking screen, and back. */
export function createPickerBooking(picker: OpenedPicker, fields: PickerFields) {
  const { mode, get, navigation } = picker;
  let wasInBooking = false;
  let returnField: PickerField | null = null;

  /** To the screen from which the picker was opened. */
  const returnToBooking = () =>
    picker.leave(() => {
      const locationEditField = get().activeField;
      if (mode.change) navigation.goBack();
      else navigation.popTo('RiderBooking', { draftBooking: true, locationEditField }, { merge: true });
    });

  return {
    returnToBooking,

    /** Back to the same booking, with every place that the rider has chosen here: they may have confirmed only the last. */
    finishToSameBooking() {
      const { pickup, ...destinations } = get().points;
      if (pickup && takesShownPickup(picker)) {
        useBookingStore.getState().setPickup(pickup);
        remember('pickup', pickup);
      }
      setDestinations(picker, destinations);
      if (destinations.dropoff) remember('dropoff', destinations.dropoff);
      returnToBooking();
    },

    /** To a new booking. `field` was settled last, and is shown when the rider comes back. */
    finishToBooking(pickup: PlacePoint, dropoff: PlacePoint, field: PickerField) {
      const draft = useBookingStore.getState();
      const keepSelectedVehicle = wasInBooking; // with all else that the rider has chosen beside the prices
      draft.setPickup(pickup);
      setDestinations(picker, { intermediateDestination: get().points.intermediateDestination, dropoff });
      picker.stopFollowingDevice();
      if (!keepSelectedVehicle) {
        const preset = mode.shortcut && SHORTCUTS[mode.shortcut];
        draft.setVehicleType(preset?.vehicle ?? defaultBookingVehicleType(getInitialVehicleCatalog()));
        draft.setVehicleListPreference(preset?.list ?? null);
        draft.setScheduledAt(null);
      }
      const openSchedulePicker = mode.shortcut === 'scheduled' && !useBookingStore.getState().scheduledAt;
      wasInBooking = true;
      returnField = field;
      remember('pickup', pickup);
      remember('dropoff', dropoff);
      picker.leave(() =>
        navigation.navigate('RiderBooking', { draftBooking: true, openSchedulePicker, keepSelectedVehicle }),
      );
      // The booking draws a map of its own, and the phone should not have to draw two.
      setTimeout(() => {
        if (!navigation.isFocused()) picker.hideMap();
      }, HAND_OFF_MS);
    },

    /** The rider comes back from a new booking to change what was settled last. False when that is not so. */
    resume(): boolean {
      const field = returnField;
      if (!field) return false;
      returnField = null;
      const { pickup, intermediateDestination, dropoff } = useBookingStore.getState();
      const isGone = field === 'intermediateDestination' && !intermediateDestination;
      picker.setPoints({ pickup, intermediateDestination, dropoff });
      fields.activateField(isGone ? 'dropoff' : field);
      return true;
    },

    takePointsOf(ride: Ride) {
      const { pickup, ...destinations } = pointsFromRide(ride);
      useBookingStore.getState().setPickup(pickup);
      setDestinations(picker, destinations);
    },
  };
}

/** Offers the place in the lists of the next rides. */
export function remember(field: PickerField, { lat, lng, address }: PlacePoint): void {
  const place = { label: address, lat, lng };
  if (field === 'pickup') addRecentPickup(place);
  else addRecentDestination(place);
}
