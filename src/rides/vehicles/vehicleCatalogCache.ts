import { builtInActiveCatalog } from './builtInVehicles';
import { forgetCatalogs, freshActiveCatalog, rememberedCatalog } from './vehicleCatalogMemory';
import type { VehicleCatalogItem } from './vehicleItem';

/** The bookable vehicles without waiting for the server: the last known ones, or the built-in ones. */
export const getInitialVehicleCatalog = (): VehicleCatalogItem[] =>
  rememberedCatalog('active')?.items ?? builtInActiveCatalog();

/** The bookable vehicles while they are fresh; null otherwise. */
export const getCachedActiveVehicleCatalog = (): VehicleCatalogItem[] | null => freshActiveCatalog();

/** Forgets the vehicles in memory. The next load starts with the copy on the phone. */
export const invalidateVehicleCatalogCache = (): void => forgetCatalogs();
