import { requireRecord } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { isRecord, number, type Readers, readFields, record, text } from '@/core/api/readFields';
import type { VehicleType } from './vehicleKeys';

type PerVehicle = Partial<Record<VehicleType, number>>;

/**
 * The public fare table. The fares of a vehicle are found by its `pricingPolicy.fareVehicleType`; if that is missing,
 * by its key.
 */
export interface FarePricing {
  rates: {
    base: PerVehicle;
    perKm: PerVehicle;
    timePerMinute?: PerVehicle;
    /** The kilometres that the base fare covers. */
    baseFareKm?: PerVehicle;
  };
  /** For vehicles that are missing in `rates.baseFareKm`. */
  baseFareKm?: number | null;
  /** AFTER_DISCOUNT: fares are rounded after the discount. */
  fareRoundingStage?: string | null;
  roundToVnd?: number | null;
}

export type FarePricingTable = FarePricing;

const isAmount = (entry: [string, unknown]): entry is [VehicleType, number] => Number.isFinite(entry[1]);

const perVehicle = (value: unknown): PerVehicle =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).filter(isAmount)) : {};

const RATES: Readers<FarePricing['rates']> = {
  base: perVehicle,
  perKm: perVehicle,
  timePerMinute: perVehicle,
  baseFareKm: perVehicle,
};

const FARE_PRICING: Readers<FarePricing> = {
  rates: (rates) => readFields(isRecord(rates) ? rates : {}, RATES),
  baseFareKm: number,
  fareRoundingStage: text,
  roundToVnd: number,
};

const farePricing = createMemoryReadCache<FarePricing>(300_000);

export const getPublicFarePricing = (options?: { force?: boolean }): Promise<FarePricing> =>
  farePricing.get(async () => {
    const { data } = await apiClient.get<unknown>('/platform/fare-pricing');
    return requireRecord(data, record(FARE_PRICING));
  }, options);
