import type { PlacePoint } from '@/rides/record/ride';
import { isStopMissing, type PickerField, type PickerMode, type PickerRows } from './pickerModel';

/** A place that the rider has settled on for a row. */
export interface SettledPlace {
  field: PickerField;
  /** Chosen by its name, confirmed on the map, or where the phone is. */
  by: 'name' | 'map' | 'phone';
  isTerminal?: boolean;
}

export type NextStep =
  /** Show the place of this row on the map. The phone may still be looking for the pickup. */
  | { to: 'map'; field: PickerField }
  /** Fill this row next. */
  | { to: 'search'; field: PickerField }
  /** Do not take the place: the first of two destinations must be chosen first. */
  | { to: 'firstDestination' }
  /** Tell the rider that the pickup is missing. */
  | { to: 'missingPickup' }
  | { to: 'newBooking'; pickup: PlacePoint; dropoff: PlacePoint }
  /** Return to the booking from which the picker was opened. */
  | { to: 'sameBooking' }
  /** Change the running ride, once the rider has agreed to the price. */
  | { to: 'rideChange' };

/** What comes after the rider has settled on a place. `rows` already holds it. */
export function nextStep(
  mode: PickerMode,
  rows: PickerRows,
  { field, by, isTerminal = false }: SettledPlace,
): NextStep {
  const { pickup, dropoff } = rows.points;
  const emptyDestination = isStopMissing(rows) ? 'intermediateDestination' : 'dropoff';
  if (field === 'dropoff' && isStopMissing(rows)) return { to: 'firstDestination' };

  if (mode.shortcut) {
    if (!pickup) return { to: 'search', field: 'pickup' };
    if (!dropoff || isStopMissing(rows)) return { to: 'search', field: emptyDestination };
    return { to: 'newBooking', pickup, dropoff };
  }
  if (by === 'phone') {
    return mode.isFromBooking && dropoff ? { to: 'map', field: 'pickup' } : { to: 'search', field: emptyDestination };
  }
  if (by === 'name') {
    const isPickupNext = field === 'dropoff' && !isTerminal && !(mode.isFromBooking && pickup);
    return { to: 'map', field: isPickupNext ? 'pickup' : field };
  }

  if (mode.change) return { to: 'rideChange' };
  if (!dropoff) return { to: 'search', field: emptyDestination };
  if (mode.isFromBooking && (pickup || field !== 'dropoff')) {
    const isChoiceUnnamed = rows.isPickupChosen && !pickup?.address; // the phone's position, still without an address
    return isChoiceUnnamed ? { to: 'map', field: 'pickup' } : { to: 'sameBooking' };
  }
  if (!pickup) return { to: 'missingPickup' };
  // Drivers need the pickup's address. If the drop-off is a terminal, the rider has not seen the pickup on the map yet.
  const isPickupUnclear = !pickup.address || (field === 'dropoff' && isTerminal);
  return isPickupUnclear ? { to: 'map', field: 'pickup' } : { to: 'newBooking', pickup, dropoff };
}
