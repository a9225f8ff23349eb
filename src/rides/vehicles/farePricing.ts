import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import type { VehicleType } from './vehicleKeys';

type PerVehicle = Partial<Record<VehicleType, number>>;

/** The public fare table. A vehicle's fares stand under its `pricingPolicy.fareVehicleType`, else under its key. */
export interface FarePricing {
  rates: {
    base: PerVehicle;
    perKm: PerVehicle;
    timePerMinute?: PerVehicle;
    /** The kilometres that the base fare covers. */
    baseFareKm?: PerVehicle;
  };
  /** For vehicles without their own. */
  baseFareKm?: number;
  /** AFTER_DISCOUNT: fares are rounded after the discount. */
  fareRoundingStage?: string;
  roundToVnd?: number;
}

export type FarePricingTable = FarePricing;

const farePricing = createMemoryReadCache<FarePricing>(300_000);

export const getPublicFarePricing = (options?: { force?: boolean }): Promise<FarePricing> =>
  farePricing.get(async () => (await apiClient.get<FarePricing>('/platform/fare-pricing')).data, options);
