/*
 * Checks which step follows once the rider has settled on a place, for each way of opening the
 * picker. The table writes the filled rows as letters and the expected step as text, and one test
 * body turns the letters into points and the result back into text. Terminals have a test of their
 * own, because the table has no column for them.
 */
import { expect, test } from '@jest/globals';
import { aPlace } from '@/rides/record/testRides';
import { nextStep, type SettledPlace } from './nextStep';
import { type PickerParams, pickerModeOf } from './pickerModel';

const HOME: PickerParams = { source: 'home' };
/**
 * The preset puts the picker in shortcut mode, where the map is skipped: "d" by name leads to
 * "search pickup" here but to "map pickup" from `HOME`.
 */
const SHORTCUT: PickerParams = { source: 'home', bookingPreset: 'bike' };
const BOOKING: PickerParams = { source: 'booking' };
const RIDE: PickerParams = { source: 'booking', changeActiveRide: { field: 'dropoff', rideId: 'r-1' } };

const PICKUP: SettledPlace['field'] = 'pickup';
const STOP: SettledPlace['field'] = 'intermediateDestination';
const DROPOFF: SettledPlace['field'] = 'dropoff';

// The filled rows: p is a pickup without an address and P one with an address, s a first destination and + one that is
// still to be chosen, d the final destination.
test.each<[PickerParams, string, SettledPlace['by'], SettledPlace['field'], string]>([
  // from   rows     settled         next
  [HOME, 'P', 'name', PICKUP, 'map pickup'],
  [HOME, 'Psd', 'name', STOP, 'map intermediateDestination'],
  [HOME, 'Pd', 'name', DROPOFF, 'map pickup'],
  [HOME, 'd', 'name', DROPOFF, 'map pickup'], // once the phone has found its position
  [HOME, 'P+d', 'name', DROPOFF, 'firstDestination'],
  [HOME, 'P', 'map', PICKUP, 'search dropoff'],
  [HOME, 'P+', 'map', PICKUP, 'search intermediateDestination'],
  [HOME, 'Pd', 'map', PICKUP, 'newBooking'],
  [HOME, 'Ps', 'map', STOP, 'search dropoff'],
  [HOME, 'Psd', 'map', STOP, 'newBooking'],
  [HOME, 'd', 'map', DROPOFF, 'missingPickup'],
  [HOME, 'pd', 'map', DROPOFF, 'map pickup'],
  [HOME, 'Pd', 'map', DROPOFF, 'newBooking'],
  [HOME, 'P', 'phone', PICKUP, 'search dropoff'],

  [BOOKING, 'Pd', 'name', DROPOFF, 'map dropoff'],
  [BOOKING, 'd', 'name', DROPOFF, 'map pickup'],
  [BOOKING, 'Pd', 'phone', PICKUP, 'map pickup'],
  [BOOKING, 'P', 'map', PICKUP, 'search dropoff'],
  [BOOKING, 'Pd', 'map', PICKUP, 'sameBooking'],
  [BOOKING, 'Psd', 'map', STOP, 'sameBooking'],
  [BOOKING, 'Pd', 'map', DROPOFF, 'sameBooking'],
  [BOOKING, 'pd', 'map', DROPOFF, 'map pickup'],
  [BOOKING, 'd', 'map', DROPOFF, 'missingPickup'],

  [SHORTCUT, 'P', 'map', PICKUP, 'search dropoff'],
  [SHORTCUT, 'd', 'name', DROPOFF, 'search pickup'],
  [SHORTCUT, 'Pd', 'name', DROPOFF, 'newBooking'],
  [SHORTCUT, 'P+', 'phone', PICKUP, 'search intermediateDestination'],
  [SHORTCUT, 'Psd', 'name', STOP, 'newBooking'],

  [RIDE, 'Pd', 'name', DROPOFF, 'map dropoff'],
  [RIDE, 'Pd', 'map', DROPOFF, 'rideChange'],
])('opened with %j, rows %s, settled by %s for the %s: %s', (params, filled, by, field, expected) => {
  // Upper and lower case differ: "pd" has a pickup with an empty address, "Pd" one with an
  // address.
  const has = (letter: string) => filled.includes(letter);
  const pickup = has('P') ? aPlace() : has('p') ? aPlace({ address: '' }) : null;
  const points = { pickup, intermediateDestination: has('s') ? aPlace() : null, dropoff: has('d') ? aPlace() : null };
  // The pickup counts as chosen throughout. That is why `BOOKING` with "pd" and a drop-off
  // confirmed on the map expects "map pickup": a chosen pickup without an address must be shown
  // first.
  const rows = { points, isAddingStop: has('+'), isPickupChosen: true };
  const next = nextStep(pickerModeOf(params), rows, { field, by });
  // Only the map and search steps carry a `field`. For a new booking just the name of the step is
  // compared, not its two points.
  expect('field' in next ? `${next.to} ${next.field}` : next.to).toBe(expected);
});

test('a chosen airport terminal is confirmed on the map, and after that the pickup', () => {
  const points = { pickup: aPlace(), intermediateDestination: null, dropoff: aPlace() };
  const rows = { points, isAddingStop: false, isPickupChosen: true };
  // Both calls use the same rows, so only `by` makes the difference. Without `isTerminal` they
  // would give the pickup on the map and then a new booking, as the "Pd" rows of the table expect.
  const after = (by: SettledPlace['by']) =>
    nextStep(pickerModeOf(HOME), rows, { field: 'dropoff', by, isTerminal: true });
  expect([after('name'), after('map')]).toEqual([
    { to: 'map', field: 'dropoff' },
    { to: 'map', field: 'pickup' },
  ]);
});
