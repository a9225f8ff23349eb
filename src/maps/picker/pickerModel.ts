import type { LatLng } from '@/core/geo/geoMath';
import type { RiderRoutes } from '@/core/screen/routes';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { ChangedField } from '@/rides/record/placeChange';
import type { PlacePoint, Ride } from '@/rides/record/ride';
import { type AirportTerminal, airportTerminalFromPinAddress } from '../places/airportTerminals';
import type { FavoriteDestination } from '../places/favoriteDestinations';
import { isCoordinateLabel, searchBias } from '../places/vietnamArea';

export type PickerField = keyof BookingPoints;
export type PickerParams = NonNullable<RiderRoutes['RiderLocationPicker']>;

/** What the picker was opened for. */
export interface PickerMode {
  /** The one point of a running ride that is being changed. */
  change: { field: ChangedField; rideId: string } | null;
  /** The picker was opened from a booking or a ride, which gets each confirmed point back. */
  isFromBooking: boolean;
  /** The shortcut of the home page that opened the picker. Its places need no confirmation on the map. */
  shortcut: 'bike' | 'car' | 'scheduled' | null;
  beginsWithSearch: boolean;
}

/** The pin over the map. */
export interface PickerPin extends LatLng {
  field: PickerField;
  /** Empty until it is known. */
  address: string;
  /** The pin has moved, and its new address is not known yet. */
  isSettling: boolean;
  isMovedByRider: boolean;
  /** The place that was chosen before the rider moved the pin. */
  anchor: PlacePoint;
  /** Ask the rider if they drag the pin far from the anchor. */
  guardsAnchor: boolean;
  terminal?: AirportTerminal;
  /** Changes each time that the map opens. */
  opening: number;
}

export interface PickerState {
  step: 'search' | 'map';
  /** The points as the rows show them; the booking draft follows when the rider confirms. */
  points: BookingPoints;
  /** The row with the query box. */
  activeField: PickerField;
  /** The first of two destinations is still to be chosen. */
  isAddingStop: boolean;
  query: string;
  /** The rider has typed the query. If not, it is the address of its row. */
  isQueryTyped: boolean;
  /** Increased when the query box should take the cursor. */
  focusRequest: number;
  tab: 'recent' | 'favorite';
  /** The favourite that gets the next place found by a search. */
  editedFavorite: FavoriteDestination | null;

  /** Each new position of the phone becomes the pickup, until the rider edits the pickup. */
  isPickupFollowingDevice: boolean;
  /** The pickup is the rider's choice, not just where the phone is or what the booking had. */
  isPickupChosen: boolean;
  /** Shortcuts start with the phone's position. Until it is known, nothing else is shown. */
  isAwaitingFirstFix: boolean;
  hasLocationFailed: boolean;
  offersCurrentLocation: boolean;

  pin: PickerPin | null;
}

export function pickerModeOf(params: PickerParams): PickerMode {
  const { changeActiveRide: change, source, bookingPreset: preset, initialStep = 'search' } = params;
  const isShortcut = source === 'home' && !change?.field && ['bike', 'car', 'scheduled'].includes(preset ?? '');
  return {
    change: change?.field ? change : null,
    isFromBooking: source === 'booking' || Boolean(change?.field),
    shortcut: (isShortcut && preset) || null,
    beginsWithSearch: initialStep === 'search',
  };
}

export function pickerStart(
  params: PickerParams,
  mode: PickerMode,
  ride: Ride | null,
  draft: BookingPoints,
): PickerState {
  const { initialStep = 'search', autoFocus = true } = params;
  const activeField = mode.change?.field ?? params.activeField ?? 'dropoff';
  const points = ride ? pointsFromRide(ride) : firstPoints(params, mode, draft);
  const pinField = initialStep === 'confirmPickup' ? 'pickup' : activeField;
  const pinned = points[pinField] ?? { ...searchBias(points.pickup ?? draft.pickup), address: '' };
  const isAwaitingFirstFix = mode.shortcut !== null && mode.beginsWithSearch;
  return {
    step: mode.beginsWithSearch ? 'search' : 'map',
    points,
    activeField,
    isAddingStop: false,
    query: points[activeField]?.address.trim() ?? '',
    isQueryTyped: false,
    focusRequest: autoFocus ? 1 : 0,
    tab: 'recent',
    editedFavorite: null,
    isPickupFollowingDevice: false,
    isPickupChosen: false,
    isAwaitingFirstFix,
    hasLocationFailed: false,
    offersCurrentLocation: false,
    pin: mode.beginsWithSearch ? null : placedPin(pinField, pinned, { guardsAnchor: pinned.address.trim() !== '' }),
  };
}

function firstPoints({ presetDropoff }: PickerParams, mode: PickerMode, draft: BookingPoints): BookingPoints {
  const keepsPickup = mode.isFromBooking || !mode.beginsWithSearch; // if not, the phone's position becomes the pickup
  return {
    pickup: keepsPickup ? draft.pickup : null,
    intermediateDestination: mode.shortcut ? null : draft.intermediateDestination,
    dropoff: mode.shortcut ? null : (presetDropoff ?? draft.dropoff),
  };
}

let openings = 0;

/** A pin at a place that was chosen. */
export function placedPin(
  field: PickerField,
  { lat, lng, address }: PlacePoint,
  { guardsAnchor = false, terminal = airportTerminalFromPinAddress(address) } = {},
): PickerPin {
  openings += 1;
  const anchor = { lat, lng, address: address.trim() };
  return {
    ...anchor,
    field,
    anchor,
    isSettling: false,
    isMovedByRider: false,
    guardsAnchor,
    terminal,
    opening: openings,
  };
}

export function pointsFromRide(ride: Ride): BookingPoints {
  const { intermediateDestinationLat: stopLat, intermediateDestinationLng: stopLng } = ride;
  const hasStop = typeof stopLat === 'number' && typeof stopLng === 'number';
  return {
    pickup: { lat: ride.pickupLat, lng: ride.pickupLng, address: ride.pickupAddress },
    intermediateDestination: hasStop
      ? { lat: stopLat, lng: stopLng, address: ride.intermediateDestinationAddress || 'Điểm đến 1' }
      : null,
    dropoff: { lat: ride.dropoffLat, lng: ride.dropoffLng, address: ride.dropoffAddress },
  };
}

export const isSamePosition = (a: LatLng | null | undefined, b: LatLng | null | undefined): boolean =>
  a?.lat === b?.lat && a?.lng === b?.lng;

/**
 * Whether the map is offered for the active row. Not while a favourite is edited, because the map only changes the
 * trip. Not for a first destination without an address, because the map would open at the place of another row.
 */
export function canChooseOnMap(
  { shortcut }: PickerMode,
  { activeField, points, editedFavorite }: PickerState,
): boolean {
  if (editedFavorite) return false;
  return (
    activeField !== 'intermediateDestination' || shortcut !== null || Boolean(points.intermediateDestination?.address)
  );
}

/** Whether the rider can settle on the pin's place. */
export function isPinConfirmable({ address, isSettling, terminal }: PickerPin): boolean {
  const isNamed = address.trim() !== '' && !(terminal && isCoordinateLabel(address));
  return isNamed && !isSettling;
}

export type PickerRows = Pick<PickerState, 'points' | 'isAddingStop' | 'isPickupChosen'>;

export const hasTwoDestinations = ({ points, isAddingStop }: PickerRows): boolean =>
  isAddingStop || points.intermediateDestination !== null;

/** The first of two destinations is still to be chosen. The second one has to wait for it. */
export const isStopMissing = ({ points, isAddingStop }: PickerRows): boolean =>
  isAddingStop && points.intermediateDestination === null;
