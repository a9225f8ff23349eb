import { steadyNow } from '@/core/clock/steadyNow';
import type { VehicleCatalogItem } from './vehicleItem';

/** Riders book vehicles of the active catalog. Drivers register one of the registration catalog. */
export type CatalogName = 'active' | 'registration';

export interface CatalogCopy {
  items: VehicleCatalogItem[];
  /** The server need not be asked before this time, in ms of `steadyNow`. */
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
