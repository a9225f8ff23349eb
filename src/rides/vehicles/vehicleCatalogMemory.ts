import { steadyNow } from '@/core/clock/steadyNow';
import type { VehicleCatalogItem } from './vehicleItem';

/** Riders book from the active catalog, drivers register with a vehicle of the other one. */
export type CatalogName = 'active' | 'registration';

export interface CatalogCopy {
  items: VehicleCatalogItem[];
  /** Until then the server need not be asked, on the clock of `steadyNow`. */
  expiresAt: number;
}

const copies = new Map<CatalogName, CatalogCopy>();

export const rememberedCatalog = (name: CatalogName): CatalogCopy | null => copies.get(name) ?? null;

export function rememberCatalog(name: CatalogName, copy: CatalogCopy): CatalogCopy {
  copies.set(name, copy);
  return copy;
}

export const forgetCatalogs = (): void => copies.clear();

/** The bookable vehicles while they are fresh; null otherwise. */
export function freshActiveCatalog(now = steadyNow()): VehicleCatalogItem[] | null {
  const copy = rememberedCatalog('active');
  return copy && copy.expiresAt > now ? copy.items : null;
}
