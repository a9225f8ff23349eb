/*
 * Provides a fixed list of vehicles, with names and pictures from the app itself, in the shape of
 * the server's catalog. `VEHICLE_TYPES` is the single source: both catalogs are mapped from it on
 * each call, so callers get new items.
 */
import type { ImageSourcePropType } from 'react-native';
import { vehicleArtwork } from './vehicleArtwork';
import type { VehicleCatalogItem } from './vehicleItem';
import { categoryFromVehicleKey, type VehicleType } from './vehicleKeys';
import { fallbackVehicleLabel } from './vehicleLabels';

export interface BuiltInVehicle {
  key: VehicleType;
  label: string;
  seats: number;
  icon: ImageSourcePropType;
}

const builtIn = (key: VehicleType, seats: number): BuiltInVehicle => ({
  key,
  label: fallbackVehicleLabel(key),
  seats,
  icon: vehicleArtwork(key, categoryFromVehicleKey(key)),
});

/** The vehicles that can be booked until the server has sent its own list. */
export const VEHICLE_TYPES: readonly BuiltInVehicle[] = [
  builtIn('CAR_GAS_4', 4),
  builtIn('CAR_GAS_6', 6),
  builtIn('CAR_ELECTRIC_4', 4),
  builtIn('CAR_ELECTRIC_6', 6),
  builtIn('BIKE', 2),
];

export const BOOKING_VEHICLE_TYPES = VEHICLE_TYPES;

/**
 * With `iconUrl` null, the picture comes from `fallbackIcon`.
 */
const catalogItem = ({ key, label, seats, icon }: BuiltInVehicle): VehicleCatalogItem => ({
  key,
  label,
  seats,
  iconUrl: null,
  fallbackIcon: icon,
  sortOrder: 0,
  category: categoryFromVehicleKey(key),
  capabilities: {},
  pricingPolicy: {},
  matchingPolicy: {},
});

export const builtInActiveCatalog = (): VehicleCatalogItem[] => VEHICLE_TYPES.map(catalogItem);

/** The same vehicles for a driver's registration, the motorbike first. */
export function builtInRegistrationCatalog(): VehicleCatalogItem[] {
  // The spread has to come first, since `catalogItem` sets empty capabilities that would otherwise
  // replace the mark.
  const items = VEHICLE_TYPES.map((vehicle) => ({
    ...catalogItem(vehicle),
    capabilities: { registrationEligible: true },
  }));
  const isBike = ({ category }: VehicleCatalogItem) => category === 'bike';
  // Filtering twice keeps the order within each group: BIKE, then the four cars as listed above.
  return [...items.filter(isBike), ...items.filter((item) => !isBike(item))];
}
