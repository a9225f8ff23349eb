/** An upper-case key such as CAR_GAS_4. The server may define more than the app knows. */
export type VehicleType = string;

const RETIRED_KEYS = ['CAR_PREMIUM', 'CAR_LUX', 'BIKE_PREMIUM'];
const RETIRED_PRO = /^CAR_PRO(_|$)/;
const RETIRED_PET = /(^|_)pet(_|$)/i;

const BIKE_KEYS = ['BIKE', 'BIKE_PLUS', 'BIKE_ELECTRIC', 'BIKE_PREMIUM'];

/** Retired vehicles are never offered, and requests that name one are refused. */
export function isAvailableVehicleKey(key: VehicleType): boolean {
  return !RETIRED_KEYS.includes(key) && !RETIRED_PRO.test(key) && !RETIRED_PET.test(key);
}

export interface VehicleCapabilities {
  registrationEligible?: boolean;
  isPet?: boolean;
}

export interface PricingPolicy {
  /** The key whose fares apply. */
  fareVehicleType?: VehicleType;
}

export interface MatchingPolicy {
  retired?: boolean;
  requiresPro?: boolean;
  requiresPet?: boolean;
  baseVehicleTypes?: VehicleType[];
}

/** The fields that decide whether a vehicle may be offered. Only the key is always present. */
interface Offering {
  key: VehicleType;
  capabilities?: VehicleCapabilities | null;
  pricingPolicy?: PricingPolicy | null;
  matchingPolicy?: MatchingPolicy | null;
}

export function isAvailableVehicleOffering(offering: Offering): boolean {
  const { retired, requiresPro, requiresPet, baseVehicleTypes } = offering.matchingPolicy ?? {};
  if ([retired, requiresPro, requiresPet, offering.capabilities?.isPet].includes(true)) return false;
  const baseKeys = Array.isArray(baseVehicleTypes) ? baseVehicleTypes : [];
  return [offering.key, ...baseKeys, offering.pricingPolicy?.fareVehicleType]
    .filter((key) => typeof key === 'string')
    .every(isAvailableVehicleKey);
}

export const isBikeVehicleKey = (key: VehicleType | null | undefined): boolean => BIKE_KEYS.includes(key ?? '');

export const isCarVehicleKey = (key: VehicleType | null | undefined): boolean => !isBikeVehicleKey(key);

export type VehicleCategory = 'bike' | 'car';

export const categoryFromVehicleKey = (key: VehicleType | null | undefined): VehicleCategory =>
  isBikeVehicleKey(key) ? 'bike' : 'car';
