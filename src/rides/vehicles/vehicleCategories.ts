/*
 * Splits vehicles into bikes and cars and picks the vehicle that a booking starts with. The list
 * functions use only the items passed in, in the order given, while the lookup by key reads the
 * remembered active catalog.
 */
import { rememberedCatalog } from './vehicleCatalogMemory';
import type { VehicleCatalogItem } from './vehicleItem';
import type { VehicleCategory, VehicleType } from './vehicleKeys';

type Item = Pick<VehicleCatalogItem, 'key' | 'category'>;

/**
 * Whatever is not 'bike' counts as a car, so each item lands in exactly one of the two lists and
 * sorting loses none.
 */
export const resolveItemCategory = (item: Pick<Item, 'category'>): VehicleCategory =>
  item.category === 'bike' ? 'bike' : 'car';

export const filterCatalogByCategory = <T extends Item>(items: readonly T[], category: VehicleCategory): T[] =>
  items.filter((item) => resolveItemCategory(item) === category);

export const sortCatalogBikesFirst = <T extends Item>(items: readonly T[]): T[] => [
  ...filterCatalogByCategory(items, 'bike'),
  ...filterCatalogByCategory(items, 'car'),
];

/** The vehicle that a new booking starts with. */
export const defaultBookingVehicleType = (items: readonly Item[]): VehicleType =>
  sortCatalogBikesFirst(items)[0]?.key ?? 'BIKE';

export const defaultVehicleTypeForCategory = (category: VehicleCategory, items: readonly Item[]): VehicleType =>
  filterCatalogByCategory(items, category)[0]?.key ?? (category === 'car' ? 'CAR_GAS_4' : 'BIKE');

export const categoryLabel = (category: string | null | undefined): string => (category === 'car' ? 'Ô tô' : 'Xe máy');

/** The category that the server last sent, however long ago; if there is none, a guess from the key. */
export function resolveCachedVehicleCategory(key: VehicleType | null | undefined): VehicleCategory {
  if (!key) return 'car';
  const known = rememberedCatalog('active')?.items.find((item) => item.key === key)?.category;
  // An unknown category from the server falls through to the key. There the underscore matters:
  // BIKE_9 is a bike, BIKER a car.
  if (known === 'bike' || known === 'car') return known;
  return key === 'BIKE' || key.startsWith('BIKE_') ? 'bike' : 'car';
}
