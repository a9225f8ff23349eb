import { steadyNow } from '@/core/clock/steadyNow';
import type { LatLng } from '@/core/geo/geoMath';
import type { PriceSummary } from '../record/priceSummary';
import type { Time } from '../record/ride';
import type { VehicleType } from '../vehicles/vehicleKeys';

/** One vehicle's price for a trip. */
export interface RideEstimate {
  vehicleType: VehicleType;
  priceSummary: PriceSummary;
  distanceKm: number;
  durationMin: number;
  /** ESTIMATED: the route is not confirmed, so the trip cannot be booked at this price. */
  durationSource: string;
  /** Above 1 in peak hours. */
  surgeMultiplier: number;
  /** An opaque token that is sent with voucher checks. */
  fareQuoteToken?: string;
  fareAmount?: number;
  fareBeforeSurge?: number;
  unroundedFareAmount?: number;
  fareRoundingStage?: string;
  voucherBasis?: string;
}

/** The trip that is to be priced. */
export interface TripToEstimate {
  pickup: LatLng;
  dropoff: LatLng;
  intermediateDestination?: LatLng | null;
  scheduledAt?: Time | null;
  /** "RIDE" when absent. */
  serviceKey?: string;
}

export interface RideEstimateRequest extends TripToEstimate {
  vehicleTypes: VehicleType[];
}

export const RIDE_ESTIMATE_TTL_MS = 60_000;

/** Two requests with the same key have the same prices. */
export function rideEstimateRequestKey(request: RideEstimateRequest): string {
  const point = ({ lat, lng }: LatLng) => [lat, lng];
  return JSON.stringify({
    serviceKey: request.serviceKey ?? 'RIDE',
    vehicleTypes: [...new Set(request.vehicleTypes)].sort(),
    pickup: point(request.pickup),
    intermediateDestination: request.intermediateDestination ? point(request.intermediateDestination) : null,
    dropoff: point(request.dropoff),
    scheduledAt: request.scheduledAt ?? null,
  });
}

/** Whether the known prices belong to this request and are still valid. */
export function isRideEstimateFresh(
  state: { successfulEstimateRequestKey: string | null; estimateExpiresAt: number },
  key: string | null,
  now = steadyNow(),
): boolean {
  return key !== null && state.successfulEstimateRequestKey === key && state.estimateExpiresAt > now;
}

/** Whether the server refused because it no longer offers a vehicle: the app's catalog is outdated. */
export const isRideCatalogConflict = (code: string | null | undefined): boolean =>
  code === 'VEHICLE_TYPE_INACTIVE' || code === 'SERVICE_OFFERING_INACTIVE';
