import { isAxiosError } from 'axios';
import { type ApiErrorBody, extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import { rideService } from '../service/rideService';
import type { VehicleType } from '../vehicles/vehicleKeys';
import {
  isRideCatalogConflict,
  isRideEstimateFresh,
  RIDE_ESTIMATE_TTL_MS,
  type RideEstimate,
  rideEstimateRequestKey,
  type TripToEstimate,
} from './rideEstimate';
import { NO_ESTIMATES, type RideStoreAccess } from './rideState';

const FAILURE_TEXT = 'Không lấy được báo giá.';
const INCOMPLETE_TEXT = 'Chưa nhận đủ báo giá. Vui lòng thử lại.';

class IncompleteAnswer extends Error {}

let running: { key: string; controller: AbortController; result: Promise<string | null> } | null = null;

/** Cancels the running request for prices. Its answer is dropped. */
export function cancelEstimateRequest(): void {
  running?.controller.abort();
  running = null;
}

export const clearEstimates =
  ({ set }: RideStoreAccess) =>
  (): void => {
    cancelEstimateRequest();
    set({ ...NO_ESTIMATES, error: null });
  };

/**
 * Fetches the prices of all these vehicles, unless they are fresh. Answers the key of the request, or null if it
 * failed.
 */
export const fetchEstimatesForAll =
  (store: RideStoreAccess) =>
  async (vehicleTypes: VehicleType[], trip: TripToEstimate, { force = false } = {}): Promise<string | null> => {
    if (vehicleTypes.length === 0) return null;
    const key = rideEstimateRequestKey({ ...trip, vehicleTypes });
    if (!force && isRideEstimateFresh(store.get(), key)) return key;
    if (running?.key === key) return running.result;

    cancelEstimateRequest();
    const controller = new AbortController();
    const result = Promise.resolve().then(() => fetchAll(store, key, vehicleTypes, trip, controller.signal));
    running = { key, controller, result };
    store.set({
      ...(store.get().estimateRequestKey !== key && { estimatesByVehicle: {} }),
      estimating: true,
      estimateFailed: false,
      estimateUnavailableVehicles: [],
      successfulEstimateRequestKey: null,
      estimateRequestKey: key,
      estimateExpiresAt: 0,
      error: null,
    });
    return result;
  };

async function fetchAll(
  { set }: RideStoreAccess,
  key: string,
  vehicleTypes: VehicleType[],
  trip: TripToEstimate,
  signal: AbortSignal,
): Promise<string | null> {
  if (signal.aborted) return null;
  let estimatesByVehicle: Record<VehicleType, RideEstimate>;
  try {
    estimatesByVehicle = await readEstimates(vehicleTypes, trip, signal);
  } catch (error) {
    if (signal.aborted) return null;
    running = null;
    set({
      estimating: false,
      estimatesByVehicle: {},
      estimateFailed: true,
      estimateUnavailableVehicles: refusedVehicles(error, vehicleTypes),
      error: error instanceof IncompleteAnswer ? INCOMPLETE_TEXT : extractFormError(error, FAILURE_TEXT),
    });
    return null;
  }
  if (signal.aborted) return null;
  running = null;
  set({
    estimating: false,
    estimatesByVehicle,
    successfulEstimateRequestKey: key,
    estimateExpiresAt: steadyNow() + RIDE_ESTIMATE_TTL_MS,
  });
  return key;
}

/** One price for each requested vehicle. Fails if one is missing. */
async function readEstimates(vehicleTypes: VehicleType[], trip: TripToEstimate, signal: AbortSignal) {
  const { estimates } = await rideService.estimateMulti({ ...trip, vehicleTypes }, signal);
  const answered = new Map(estimates.map((estimate) => [estimate.vehicleType, estimate]));
  const wanted: Record<VehicleType, RideEstimate> = {};
  for (const vehicleType of vehicleTypes) {
    const estimate = answered.get(vehicleType);
    if (!estimate) throw new IncompleteAnswer();
    wanted[vehicleType] = estimate;
  }
  return wanted;
}

/** The requested vehicles that the server refused because it no longer offers them. */
function refusedVehicles(error: unknown, vehicleTypes: VehicleType[]): VehicleType[] {
  if (!isAxiosError<ApiErrorBody>(error) || !isRideCatalogConflict(extractApiErrorCode(error))) return [];
  const refused = error.response?.data.vehicleTypes;
  return Array.isArray(refused) ? vehicleTypes.filter((key) => refused.includes(key)) : [];
}
