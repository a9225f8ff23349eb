import type { PlacePoint, Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { getInitialVehicleCatalog } from '@/rides/vehicles/vehicleCatalogCache';
import { defaultBookingVehicleType } from '@/rides/vehicles/vehicleCategories';
import { addRecentDestination, addRecentPickup } from '../places/recentPlaces';
import { HAND_OFF_MS, type OpenedPicker, setDestinations, takesShownPickup } from './openedPicker';
import type { PickerFields } from './pickerFields';
import { type PickerField, pointsFromRide } from './pickerModel';

/** The vehicle and the list with which each shortcut of the home page starts a booking. */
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

  /** Returns to the screen from which the picker was opened. */
  const returnToBooking = () =>
    picker.leave(() => {
      const locationEditField = get().activeField;
      if (mode.change) navigation.goBack();
      else navigation.popTo('RiderBooking', { draftBooking: true, locationEditField }, { merge: true });
    });

  return {
    returnToBooking,

    /** Returns to the same booking with all places chosen here: the rider may have confirmed only the last one. */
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

    /** Opens a new booking. `field` was settled last, and is the active row when the rider comes back. */
    finishToBooking(pickup: PlacePoint, dropoff: PlacePoint, field: PickerField) {
      const draft = useBookingStore.getState();
      const keepSelectedVehicle = wasInBooking; // with everything that the rider has chosen on the booking screen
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
      // The booking screen draws its own map, and the phone should not have to draw two.
      setTimeout(() => {
        if (!navigation.isFocused()) picker.hideMap();
      }, HAND_OFF_MS);
    },

    /** Shows the points of the new booking from which the rider comes back. False if they come from elsewhere. */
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

/** Adds the place to the recent ones, which are offered for the next rides. */
export function remember(field: PickerField, { lat, lng, address }: PlacePoint): void {
  const place = { label: address, lat, lng };
  if (field === 'pickup') addRecentPickup(place);
  else addRecentDestination(place);
}
