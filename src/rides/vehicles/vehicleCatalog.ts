import { apiClient } from '@/core/api/apiClient';
import { steadyNow } from '@/core/clock/steadyNow';
import { storage } from '@/platform/storage';
import { builtInActiveCatalog, builtInRegistrationCatalog } from './builtInVehicles';
import { vehicleArtwork } from './vehicleArtwork';
import { type CatalogCopy, type CatalogName, rememberCatalog, rememberedCatalog } from './vehicleCatalogMemory';
import type { ServiceOffering, VehicleCatalogItem, VehicleDefinition } from './vehicleItem';
import { isAvailableVehicleOffering } from './vehicleKeys';
import { readVehicleLabel } from './vehicleLabels';

const FRESH_MS = 60_000;
const LAST_KNOWN_MS = 86_400_000;

/** A catalog as the phone keeps it for the next start. */
export interface StoredVehicleCatalog {
  /** ms since the epoch. */
  updatedAt: number;
  items: Omit<VehicleCatalogItem, 'fallbackIcon'>[];
}

interface CatalogSource {
  name: CatalogName;
  storageKey: string;
  builtIn: () => VehicleCatalogItem[];
  /** Asks the server. Fails if there is no answer, or none that can be read. */
  fetch: () => Promise<VehicleCatalogItem[]>;
  /** Called with the resulting list after each request, also after a failed one. */
  settled?: (items: VehicleCatalogItem[]) => void;
}

const ACTIVE: CatalogSource = {
  name: 'active',
  storageKey: '@zuvo/vehicle-catalog/active/v2',
  builtIn: builtInActiveCatalog,
  async fetch() {
    const path = '/platform/service-offerings?serviceKey=RIDE';
    const { data } = await apiClient.get<{ items: ServiceOffering[] }>(path, { timeout: 8_000 });
    const order = ({ sortOrder, vehicle }: ServiceOffering) => sortOrder ?? vehicle.sortOrder;
    return data.items
      .filter((offering) => offering.vehicle.isActive === true && isAvailableVehicleOffering(rulesOf(offering)))
      .sort(
        (a, b) =>
          order(a) - order(b) ||
          a.vehicle.sortOrder - b.vehicle.sortOrder ||
          a.vehicle.key.localeCompare(b.vehicle.key),
      )
      .map((offering) => catalogItem({ ...rulesOf(offering), sortOrder: order(offering) }));
  },
  settled(items) {
    for (const listener of [...listeners]) listener(items);
  },
};

const REGISTRATION: CatalogSource = {
  name: 'registration',
  storageKey: '@zuvo/vehicle-catalog/registration/v1',
  builtIn: builtInRegistrationCatalog,
  async fetch() {
    const { data } = await apiClient.get<{ items: VehicleDefinition[] }>('/platform/vehicle-types', { timeout: 8_000 });
    return data.items
      .filter((type) => type.isActive === true && isAvailableVehicleOffering(type) && isDriverRegistrationVehicle(type))
      .sort((a, b) => a.sortOrder - b.sortOrder || a.key.localeCompare(b.key))
      .map((type) => catalogItem({ ...type, pricingPolicy: {}, matchingPolicy: {} }));
  },
};

/**
 * The vehicles that riders can book. Never fails: if the server does not answer, these are the last known vehicles, or
 * the built-in ones.
 */
export const getActiveVehicleCatalog = createCatalogReader(ACTIVE);

/** The vehicles that drivers can register. Never fails either. */
export const getDriverRegistrationVehicleCatalog = createCatalogReader(REGISTRATION);

const listeners = new Set<(items: VehicleCatalogItem[]) => void>();

/** Calls the listener with the bookable vehicles after each request for them, also after a failed one. */
export function subscribeVehicleCatalog(listener: (items: VehicleCatalogItem[]) => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/** The bookable vehicles as the server last sent them; null if that was more than a day ago. */
export async function getLastKnownActiveVehicleCatalog(): Promise<VehicleCatalogItem[] | null> {
  const copy = rememberedCatalog('active') ?? (await readStored(ACTIVE));
  return copy && copy.expiresAt > steadyNow() - LAST_KNOWN_MS ? copy.items : null;
}

export const isDriverRegistrationVehicle = (item: Pick<VehicleDefinition, 'capabilities'>): boolean =>
  item.capabilities?.registrationEligible === true;

function createCatalogReader(source: CatalogSource) {
  let loading: Promise<VehicleCatalogItem[]> | null = null;
  let pausedUntil = 0; // after a failed request, the server is not asked again before this time

  const load = async (force: boolean): Promise<VehicleCatalogItem[]> => {
    const now = steadyNow();
    const known = rememberedCatalog(source.name) ?? (await adoptStored(source));
    if (!force && known && Math.max(known.expiresAt, pausedUntil) > now) return known.items;

    let items: VehicleCatalogItem[];
    try {
      items = await source.fetch();
      rememberCatalog(source.name, { items, expiresAt: steadyNow() + FRESH_MS });
      pausedUntil = 0;
      store(source, items);
    } catch {
      const previous = rememberedCatalog(source.name) ?? { items: source.builtIn(), expiresAt: 0 };
      items = rememberCatalog(source.name, previous).items;
      pausedUntil = steadyNow() + FRESH_MS;
    }
    source.settled?.(items);
    return items;
  };

  return ({ force = false }: { force?: boolean } = {}): Promise<VehicleCatalogItem[]> => {
    loading ??= load(force).finally(() => {
      loading = null;
    });
    return loading;
  };
}

async function adoptStored(source: CatalogSource): Promise<CatalogCopy | null> {
  const stored = await readStored(source);
  return stored && rememberCatalog(source.name, stored);
}

/** The copy on the phone, however old; null if there is none or it cannot be read. */
async function readStored({ storageKey }: CatalogSource): Promise<CatalogCopy | null> {
  try {
    const json = await storage.get(storageKey);
    const stored: StoredVehicleCatalog | null = JSON.parse(json ?? 'null');
    if (typeof stored?.updatedAt !== 'number') return null;
    const items = stored.items.filter(isAvailableVehicleOffering).map(catalogItem);
    return { items, expiresAt: Math.min(stored.updatedAt, steadyNow()) + FRESH_MS };
  } catch {
    return null;
  }
}

function store({ storageKey }: CatalogSource, items: VehicleCatalogItem[]): void {
  const stored: StoredVehicleCatalog = {
    updatedAt: steadyNow(),
    items: items.map(({ fallbackIcon, ...item }) => item),
  };
  storage.set(storageKey, JSON.stringify(stored)).catch(() => {}); // if this fails, the older copy stays
}

const rulesOf = ({ vehicle, pricingPolicy, matchingPolicy }: ServiceOffering) => ({
  ...vehicle,
  pricingPolicy,
  matchingPolicy,
});

const BIKES_WITH_OWN_ARTWORK = ['BIKE', 'BIKE_PLUS', 'BIKE_ELECTRIC'];
const RETIRED_CAR_PICTURE = /(^|\/)car-(standard|pro)-angled-v2\.png([?#].*)?$/i;

function catalogItem(vehicle: Omit<VehicleDefinition, 'isActive'>): VehicleCatalogItem {
  const { key, label, seats, iconUrl, sortOrder, category } = vehicle;
  const hasPicture = iconUrl && !BIKES_WITH_OWN_ARTWORK.includes(key) && !RETIRED_CAR_PICTURE.test(iconUrl);
  return {
    key,
    label: readVehicleLabel(key, label),
    seats,
    iconUrl: hasPicture ? iconUrl : null,
    fallbackIcon: vehicleArtwork(key, category),
    sortOrder,
    category,
    capabilities: vehicle.capabilities ?? {},
    pricingPolicy: vehicle.pricingPolicy ?? {},
    matchingPolicy: vehicle.matchingPolicy ?? {},
  };
}
