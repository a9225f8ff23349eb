import { useRef } from 'react';
import { Keyboard } from 'react-native';
import { showAlert } from '@/platform/alert';
import type { PlacePoint, Ride } from '@/rides/record/ride';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { useRideStore } from '@/rides/store/rideStore';
import { getInitialVehicleCatalog } from '@/rides/vehicles/vehicleCatalogCache';
import { defaultBookingVehicleType } from '@/rides/vehicles/vehicleCategories';
import { addRecentDestination, addRecentPickup } from '../places/recentPlaces';
import { isCoordinateLabel } from '../places/vietnamArea';
import {
  isSamePosition,
  isStopMissing,
  nextEmptyField,
  type PickerField,
  type PickerPin,
  pointsFromRide,
} from './pickerModel';
import { validateRoutePointSpacing } from './routePointSpacing';
import { changedRide, HAND_OFF_MS, type Picker, routeToBook, setDestinations } from './usePicker';
import type { PickerFields } from './usePickerFields';
import type { PickerSteps } from './usePickerSteps';
import { useRideLocationChange } from './useRideLocationChange';

export type PickerHandOff = ReturnType<typeof usePickerHandOff>;

/** What each service of the home page begins a booking with. */
const SHORTCUTS = {
  car: { vehicle: 'CAR_GAS_4', list: 'car' },
  bike: { vehicle: 'BIKE', list: 'bike' },
  scheduled: { vehicle: 'CAR_GAS_4', list: 'supply' },
} as const;

/** Whether the rider can settle on the pin's place. */
export function isPinConfirmable({ address, isSettling, terminal }: PickerPin): boolean {
  const isNamed = address.trim() !== '' && !(terminal && isCoordinateLabel(address));
  return isNamed && !isSettling;
}

/** What becomes of a confirmed place: the next question, the booking, or another price for the running ride. */
export function usePickerHandOff(picker: Picker, steps: PickerSteps, fields: PickerFields) {
  const { mode, get, set, navigation } = picker;
  const wasInBooking = useRef(false);
  const returnField = useRef<PickerField>(null);

  const change = useRideLocationChange(
    mode.change?.field,
    useRideStore(({ activeRide }) => (activeRide && activeRide.id === mode.change?.rideId ? activeRide : null)),
    (ride) => {
      takePointsOf(ride);
      returnToBooking();
    },
    (place) => get().pin?.isSettling === false && isSamePosition(get().pin, place),
  );

  const takePointsOf = (ride: Ride) => {
    const { pickup, ...destinations } = pointsFromRide(ride);
    useBookingStore.getState().setPickup(pickup);
    setDestinations(picker, destinations);
  };

  const returnToBooking = () =>
    picker.leave(() => {
      const locationEditField = get().activeField;
      if (mode.change) navigation.goBack();
      else navigation.popTo('RiderBooking', { draftBooking: true, locationEditField }, { merge: true });
    });

  const finishToBooking = (pickup: PlacePoint, dropoff: PlacePoint, field: PickerField) => {
    const draft = useBookingStore.getState();
    const keepSelectedVehicle = mode.shortcut !== null && wasInBooking.current;
    draft.setPickup(pickup);
    picker.setPoint('pickup', pickup);
    setDestinations(picker, { intermediateDestination: get().points.intermediateDestination, dropoff });
    set({ isPickupFollowingDevice: false });
    if (!keepSelectedVehicle) {
      const preset = mode.shortcut && SHORTCUTS[mode.shortcut];
      draft.setVehicleType(preset?.vehicle ?? defaultBookingVehicleType(getInitialVehicleCatalog()));
      draft.setVehicleListPreference(preset?.list ?? null);
      draft.setScheduledAt(null);
    }
    const openSchedulePicker = mode.shortcut === 'scheduled' && !useBookingStore.getState().scheduledAt;
    wasInBooking.current = true;
    returnField.current = field;
    addRecentPickup(recent(pickup));
    addRecentDestination(recent(dropoff));
    picker.leave(() =>
      navigation.navigate('RiderBooking', { draftBooking: true, openSchedulePicker, keepSelectedVehicle }),
    );
    // The booking draws a map of its own, and the phone should not have to draw two.
    setTimeout(() => {
      if (!navigation.isFocused()) set({ step: 'search' });
    }, HAND_OFF_MS);
  };

  /** Books with the pickup that is known. A driver needs its address, and a rider at the airport another look at it. */
  const finishWithPickup = (dropoff: PlacePoint, field: PickerField) => {
    const { points, pin } = get();
    const { pickup } = points;
    if (!pickup) {
      showAlert('Chưa có điểm đón', 'Vui lòng chọn điểm đón trước khi tiếp tục.');
      steps.returnToSearch('pickup');
    } else if (!pickup.address || (field === 'dropoff' && pin?.terminal))
      steps.openConfirmMap('pickup', pickup, { guardsAnchor: true });
    else finishToBooking(pickup, dropoff, field);
  };

  const onConfirmPickup = (pickup: PlacePoint) => {
    picker.setPoint('pickup', pickup);
    if (mode.isFromBooking) useBookingStore.getState().setPickup(pickup);
    const { dropoff } = get().points;
    if (!dropoff) return steps.returnToSearch('dropoff');
    if (!mode.isFromBooking) return finishToBooking(pickup, dropoff, 'pickup');
    addRecentPickup(recent(pickup));
    returnToBooking();
  };

  const onConfirmStop = (stop: PlacePoint) => {
    const { dropoff } = get().points;
    setDestinations(picker, { intermediateDestination: stop, dropoff });
    addRecentDestination(recent(stop));
    if (!dropoff) steps.returnToSearch('dropoff');
    else if (mode.isFromBooking) returnToBooking();
    else finishWithPickup(dropoff, 'intermediateDestination');
  };

  const onConfirmDropoff = (dropoff: PlacePoint) => {
    const { pickup, intermediateDestination } = get().points;
    setDestinations(picker, { intermediateDestination, dropoff });
    if (!mode.isFromBooking || !pickup) return finishWithPickup(dropoff, 'dropoff');
    addRecentDestination(recent(dropoff));
    returnToBooking();
  };

  const changeRide = (place: PlacePoint) => {
    if (changedRide(mode)) change.confirmChange(place);
    else showAlert('Không tìm thấy chuyến', 'Vui lòng quay lại màn chuyến và thử lại.');
  };

  const hasSpaceFor = (field: PickerField, point: PlacePoint) => {
    const ride = mode.change?.field === 'dropoff' ? changedRide(mode) : null;
    return validateRoutePointSpacing({ ...routeToBook(picker), [field]: point }, ride);
  };

  /** A place that needs no look at the map: the booking begins as soon as both ends are known. */
  const acceptShortcutPoint = (field: PickerField, point: PlacePoint) => {
    const isPlace = Number.isFinite(point.lat) && Number.isFinite(point.lng) && point.address.trim() !== '';
    if (!isPlace || !navigation.isFocused() || picker.isLeaving()) return;
    if (field === 'dropoff' && isStopMissing(get())) return fields.activateField('intermediateDestination');
    if (!hasSpaceFor(field, point)) return;

    picker.beginAction();
    picker.setPoint(field, point);
    set({ isPickupFollowingDevice: false, ...(field === 'pickup' && { hasLocationFailed: false }) });
    const { pickup, dropoff } = get().points;
    if (pickup && dropoff && !isStopMissing(get())) {
      Keyboard.dismiss();
      finishToBooking(pickup, dropoff, field);
    } else {
      set({ step: 'search' });
      fields.activateField(nextEmptyField(get()));
    }
  };

  const confirmPin = () => {
    const { pin } = get();
    if (!pin || !isPinConfirmable(pin) || change.busy || picker.isLeaving()) return;
    const { field, lat, lng } = pin;
    const place = { lat, lng, address: pin.address.trim() };
    if (mode.shortcut) return acceptShortcutPoint(field, place);
    if (!hasSpaceFor(field, place)) return;
    if (mode.change) changeRide(place);
    else if (field === 'pickup') onConfirmPickup(place);
    else if (field === 'intermediateDestination') onConfirmStop(place);
    else onConfirmDropoff(place);
  };

  /** The rider comes back from the booking to change what was confirmed last. False when that is not so. */
  const resume = (): boolean => {
    const field = returnField.current;
    if (!field) return false;
    returnField.current = null;
    const { pickup, intermediateDestination, dropoff } = useBookingStore.getState();
    const isGone = field === 'intermediateDestination' && !intermediateDestination;
    set({ step: 'search', points: { pickup, intermediateDestination, dropoff }, isAddingStop: false });
    fields.activateField(isGone ? 'dropoff' : field);
    return true;
  };

  return { change, confirmPin, acceptShortcutPoint, resume };
}

const recent = ({ lat, lng, address }: PlacePoint) => ({ label: address, lat, lng });
