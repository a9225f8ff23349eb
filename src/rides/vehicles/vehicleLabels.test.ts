/*
 * Checks which vehicles may be offered and which name, category and picture they get. Most tests
 * are tables of plain inputs and results that need no catalog. One test fills the shared catalog
 * memory to show how fresh, expired and absent copies differ.
 */
import { afterEach, expect, test } from '@jest/globals';
import { aRide } from '../record/testRides';
import { VEHICLE_TYPES } from './builtInVehicles';
import { shouldFlipVehicleIcon, usesScooterArtwork } from './vehicleArtwork';
import { forgetCatalogs, rememberCatalog } from './vehicleCatalogMemory';
import { resolveCachedVehicleCategory } from './vehicleCategories';
import type { VehicleCatalogItem } from './vehicleItem';
import { isAvailableVehicleKey, isAvailableVehicleOffering, isBikeVehicleKey } from './vehicleKeys';
import {
  fallbackVehicleLabel,
  resolveRideVehicleLabel,
  resolveVehicleLabel,
  vehicleDisplayLabel,
} from './vehicleLabels';

// The catalogs live in one map for the whole module. A fresh one left behind would rename CAR_SUV
// in the table of rides below.
afterEach(forgetCatalogs);

// Retired words count only as whole parts between underscores: CAR_PRO_6 is retired, CAR_PROX and
// CAR_PETROL are not. CAR_PREMIUM is compared as a whole key, so CAR_PREMIUM_6 stays on offer. A
// composed name shows seats only for a part that is exactly 4, 6 or 7, so VAN_16 gets none.
test.each([
  // key, still offered, a bike, name without the server
  ['BIKE', true, true, 'Xe máy'],
  ['BIKE_PLUS', true, true, 'Xe máy điện'],
  ['BIKE_ELECTRIC', true, true, 'KivBike Điện'],
  ['BIKE_PREMIUM', false, true, 'Xe máy'],
  ['CAR_GAS_4', true, false, 'Xăng 4 khách'],
  ['CAR_ELECTRIC_6', true, false, 'Điện 6 khách'],
  ['CAR_7', true, false, 'KivCar 7 chỗ'],
  ['CAR_ELECTRIC_7', true, false, 'KivCar Điện 7 chỗ'],
  ['VAN_16', true, false, 'KivCar'],
  ['CAR_LUX', false, false, 'Ô tô 4 chỗ'],
  ['CAR_PREMIUM', false, false, 'Ô tô 4 chỗ'],
  ['CAR_PREMIUM_6', true, false, 'KivCar 6 chỗ'],
  ['CAR_PRO', false, false, 'Ô tô 4 chỗ'],
  ['CAR_PRO_6', false, false, 'Ô tô 6 chỗ'],
  ['CAR_PROX', true, false, 'KivCar'],
  ['CAR_PET_4', false, false, 'Ô tô 4 chỗ'],
  ['pet_bike', false, false, 'Ô tô 4 chỗ'],
  ['CAR_PETROL', true, false, 'KivCar'],
])('%s: offered %s, bike %s, "%s"', (key, offered, bike, label) => {
  expect([isAvailableVehicleKey(key), isBikeVehicleKey(key), fallbackVehicleLabel(key)]).toEqual([
    offered,
    bike,
    label,
  ]);
});

// One retired key is enough to refuse an offering, whether it is its own, a base vehicle's or the
// one for fares. Null capabilities count as no restriction.
test.each([
  ['its key is retired', { key: 'CAR_LUX' }, false],
  [
    'it is based on a retired vehicle',
    { key: 'CAR_4', matchingPolicy: { baseVehicleTypes: ['CAR_GAS_4', 'CAR_LUX'] } },
    false,
  ],
  ['it has the fares of a retired vehicle', { key: 'CAR_4', pricingPolicy: { fareVehicleType: 'CAR_PRO_7' } }, false],
  ['it is for pets', { key: 'CAR_4', capabilities: { isPet: true } }, false],
  ['it needs a certain driver', { key: 'CAR_4', matchingPolicy: { requiresPro: true } }, false],
  [
    'nothing about it is retired',
    { key: 'CAR_4', capabilities: null, matchingPolicy: { baseVehicleTypes: ['CAR_GAS_4'] } },
    true,
  ],
])('whether an offering can be shown: %s', (_why, offering, offered) => {
  expect(isAvailableVehicleOffering(offering)).toBe(offered);
});

// The old bike name matches in upper or lower case, with spaces around or inside it. CAR_GAS_4
// keeps the app's name, while keys without one take the server's label.
test.each([
  ['BIKE', 'Anything', 'Xe máy'],
  ['BIKE_2', ' ZUVO  bike', 'Xe máy'],
  ['BIKE_ELECTRIC', 'Xe máy điện', 'Xe máy điện'],
  ['CAR_GAS_4', 'Sedan', 'Xăng 4 khách'],
  ['CAR_SUV', 'Xe gầm cao', 'Xe gầm cao'],
])('%s, which the server calls "%s", is shown as "%s"', (key, label, shown) => {
  expect(vehicleDisplayLabel(key, label)).toBe(shown);
});

/**
 * The category contradicts the key, so 'bike' can only come from the catalog; the guess from the
 * key would be 'car'.
 */
const suv = { key: 'CAR_SUV', label: 'Xe gầm cao', category: 'bike' } as VehicleCatalogItem;

test('names come from the catalog while it is fresh, categories also later', () => {
  // The label CAR_7 is only a code, so the name falls back to the app's own.
  rememberCatalog('active', { items: [suv, { ...suv, key: 'CAR_7', label: 'CAR_7' }], expiresAt: Date.now() + 60_000 });
  expect([resolveVehicleLabel('CAR_SUV'), resolveVehicleLabel('CAR_7')]).toEqual(['Xe gầm cao', 'KivCar 7 chỗ']);
  // A copy is fresh only while its expiry lies later than now. At that very moment names already
  // ignore it, but the category lookup never checks the expiry.
  rememberCatalog('active', { items: [suv], expiresAt: Date.now() });
  expect([resolveVehicleLabel('CAR_SUV'), resolveCachedVehicleCategory('CAR_SUV')]).toEqual(['KivCar SUV', 'bike']);
  forgetCatalogs();
  expect(['CAR_SUV', 'BIKE_9', 'BIKER', null].map(resolveCachedVehicleCategory)).toEqual(['car', 'bike', 'car', 'car']);
  expect([resolveVehicleLabel(null), resolveVehicleLabel('')]).toEqual(['Xe 4 bánh', 'Xe 4 bánh']);
});

// Memory is empty here, so a label that is only a code, or missing, ends at the fallback name.
// Retirement is checked before the label is read.
test.each([
  ['CAR_SUV', ' Xe gầm cao ', 'Xe gầm cao'],
  ['CAR_SUV', 'CAR_SUV', 'KivCar SUV'],
  ['CAR_GAS_4', null, 'Xăng 4 khách'],
  ['CAR_PRO_6', 'Xe hạng sang', 'Ô tô 6 chỗ'], // a retired vehicle does not keep its old name
])('a ride with %s, priced as "%s", shows "%s"', (vehicleType, label, shown) => {
  expect(resolveRideVehicleLabel(aRide({ vehicleType, pricingSnapshot: { vehicleSnapshot: { label } } }))).toBe(shown);
});

test('each vehicle has the picture of its kind', () => {
  // Compares the whole list in order, so adding, removing or moving a built-in vehicle fails here.
  expect(VEHICLE_TYPES.map(({ key, label, seats }) => [key, label, seats])).toEqual([
    ['CAR_GAS_4', 'Xăng 4 khách', 4],
    ['CAR_GAS_6', 'Xăng 6 khách', 6],
    ['CAR_ELECTRIC_4', 'Điện 4 khách', 4],
    ['CAR_ELECTRIC_6', 'Điện 6 khách', 6],
    ['BIKE', 'Xe máy', 2],
  ]);
  // A given second argument outweighs the key; without it, the key decides.
  expect([usesScooterArtwork('BIKE', 'ELECTRIC'), usesScooterArtwork('BIKE_PLUS', 'GASOLINE')]).toEqual([true, false]);
  expect([usesScooterArtwork('BIKE_PLUS'), usesScooterArtwork('BIKE'), usesScooterArtwork(null)]).toEqual([
    true,
    false,
    false,
  ]);
  expect([shouldFlipVehicleIcon({ key: 'CAR_4' }), shouldFlipVehicleIcon({ key: 'BIKE' })]).toEqual([true, false]);
});
