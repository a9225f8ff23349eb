import { builtInActiveCatalog } from './builtInVehicles';
import { forgetCatalogs, freshActiveCatalog, rememberedCatalog } from './vehicleCatalogMemory';
import type { VehicleCatalogItem } from './vehicleItem';

/** The bookable vehicles for a list that must not wait: as last known, or the built-in ones. */
export const getInitialVehicleCatalog = (): VehicleCatalogItem[] =>
  rememberedCatalog('active')?.items ?? builtInActiveCatalog();

/** The bookable vehicles while they are fresh; null otherwise. */
export const getCachedActiveVehicleCatalog = (): VehicleCatalogItem[] | null => freshActiveCatalog();

/** The next load begins with what is stored on the phone. */
export const invalidateVehicleCatalogCache = (): void => forgetCatalogs();
