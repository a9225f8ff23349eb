import { useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { LatLng } from '@/core/geo/geoMath';
import { useAppActive } from '@/core/screen/useAppActive';
import { useBookingStore } from '@/rides/store/bookingDraft';
import {
  isRideEstimateFresh,
  type RideEstimate,
  type RideEstimateRequest,
  rideEstimateRequestKey,
} from '@/rides/store/rideEstimate';
import { useRideStore } from '@/rides/store/rideStore';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { BookingAction } from './useBookingAction';
import type { BookingCatalog } from './useBookingCatalog';

export interface BookingEstimates {
  /** The prices of this trip at this time; empty until they are known. */
  byVehicle: Record<VehicleType, RideEstimate>;
  /** The price of the chosen vehicle. The vouchers are checked for exactly this object. */
  selected: RideEstimate | null;
  /** There is a complete answer with the chosen vehicle. False while the prices are being renewed. */
  hasQuote: boolean;
  /** Why there is no price at which the rider can book. */
  trouble: 'failed' | 'unconfirmedRoute' | null;
  /** Whether `selected` is still the price in the store, and not too old for a booking. */
  isCurrent(): boolean;
  /** Fetches new prices if the known ones have expired; with `force` always. */
  refresh(force?: boolean): Promise<void>;
  /** Called when the rider presses "Thử lại". */
  retryEstimates(): void;
  /** False while vehicles are being removed from the list: after that, new prices are fetched anyway. */
  mayRetry: boolean;
}

const NONE: Record<VehicleType, RideEstimate> = {};

/** The prices of all vehicles, in one request, kept current while the rider looks at them. */
export function useBookingEstimates(catalog: BookingCatalog, action: BookingAction): BookingEstimates {
  const request = useEstimateRequest(catalog);
  const key = request && rideEstimateRequestKey(request);
  const isFocused = useIsFocused();
  const isAppActive = useAppActive();
  const isCancelling = useRideStore((state) => state.cancelling);
  const mayAsk = isFocused && isAppActive && catalog.ready && !action.busy && !isCancelling && request !== null;

  const refresh = useCallback(
    async (force = false) => {
      if (!request) return;
      const { vehicleTypes, ...trip } = request;
      await useRideStore.getState().fetchEstimatesForAll(vehicleTypes, trip, { force });
    },
    [request],
  );
  useEffect(() => {
    if (mayAsk) void refresh();
  }, [mayAsk, refresh]);

  const isForThisTrip = useRideStore((state) => key !== null && state.estimateRequestKey === key);
  const isComplete = useRideStore((state) => key !== null && state.successfulEstimateRequestKey === key);
  const byVehicle = useRideStore((state) => (isForThisTrip ? state.estimatesByVehicle : NONE));
  const vehicleType = useBookingStore((draft) => draft.vehicleType);
  const selected = byVehicle[vehicleType] ?? null;
  const hasQuote = isComplete && selected !== null;
  useRenewal(mayAsk && hasQuote, refresh, action);

  const isConflicting = useRideStore((state) => isForThisTrip && state.estimateUnavailableVehicles.length > 0);
  const { reloadCatalogWithout } = catalog;
  useEffect(() => {
    if (!isFocused || !isConflicting) return;
    let isHere = true;
    void reloadCatalogWithout(useRideStore.getState().estimateUnavailableVehicles, () => isHere);
    return () => {
      isHere = false;
    };
  }, [isFocused, isConflicting, reloadCatalogWithout]);

  const isSettled = useRideStore((state) => !state.estimating) && catalog.ready && request !== null;
  const hasFailed = useRideStore((state) => state.estimateFailed) && !hasQuote;
  const isUnconfirmed = selected?.durationSource === 'ESTIMATED';
  const trouble = !isSettled ? null : isUnconfirmed ? 'unconfirmedRoute' : hasFailed ? 'failed' : null;

  const isRetrying = useRef(false);
  const { isBlocked } = action;
  return useMemo(() => {
    const retryEstimates = async () => {
      if (isBlocked() || isConflicting || isRetrying.current || useRideStore.getState().estimating) return;
      isRetrying.current = true;
      await refresh(true).finally(() => {
        isRetrying.current = false;
      });
    };
    const isCurrent = () => {
      const state = useRideStore.getState();
      return selected !== null && state.estimatesByVehicle[vehicleType] === selected && isRideEstimateFresh(state, key);
    };
    return { byVehicle, selected, hasQuote, trouble, isCurrent, refresh, retryEstimates, mayRetry: !isConflicting };
  }, [byVehicle, selected, hasQuote, trouble, refresh, isConflicting, isBlocked, vehicleType, key]);
}

/** The request for the prices. It changes with the points, the time and the vehicles, but not with an address. */
function useEstimateRequest({ vehicles }: BookingCatalog): RideEstimateRequest | null {
  const pickup = usePoint('pickup');
  const intermediateDestination = usePoint('intermediateDestination');
  const dropoff = usePoint('dropoff');
  const scheduledAt = useBookingStore((draft) => draft.scheduledAt?.toISOString());
  const keys = vehicles.map(({ key }) => key).join();

  return useMemo(() => {
    if (!pickup || !dropoff || !keys) return null;
    return {
      vehicleTypes: keys.split(','),
      pickup,
      dropoff,
      ...(intermediateDestination && { intermediateDestination }),
      ...(scheduledAt && { scheduledAt }),
    };
  }, [pickup, dropoff, intermediateDestination, scheduledAt, keys]);
}

function usePoint(field: 'pickup' | 'intermediateDestination' | 'dropoff'): LatLng | null {
  const lat = useBookingStore((draft) => draft[field]?.lat);
  const lng = useBookingStore((draft) => draft[field]?.lng);
  return useMemo(() => (lat === undefined || lng === undefined ? null : { lat, lng }), [lat, lng]);
}

/** Fetches new prices as soon as the old ones have expired. */
function useRenewal(enabled: boolean, refresh: () => Promise<void>, { isBlocked }: BookingAction): void {
  const expiresAt = useRideStore((state) => state.estimateExpiresAt);
  useEffect(() => {
    if (!enabled || !expiresAt) return;
    const renew = () => {
      const { cancelling, estimateExpiresAt } = useRideStore.getState();
      if (!isBlocked() && !cancelling && estimateExpiresAt === expiresAt) void refresh();
    };
    const timer = setTimeout(renew, Math.max(0, expiresAt - steadyNow()) + 1);
    return () => clearTimeout(timer);
  }, [enabled, expiresAt, refresh, isBlocked]);
}
