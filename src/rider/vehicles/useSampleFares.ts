import { useCallback, useEffect, useRef, useState } from 'react';
import { toApiFailure, useApiFailure } from '@/core/api/apiFailure';
import type { LatLng } from '@/core/geo/geoMath';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { rideService } from '@/rides/service/rideService';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { nextWeekdayAt } from './farePreviewSamples';
import type { FareSteps } from './VehicleFareCard';

/** The answer as testers see it. Distance and duration are those of the first vehicle. */
interface SampleResult {
  estimates: FareSteps[];
  distanceKm?: number;
  durationMin?: number;
  routeSource?: string;
}

export type SampleFares = ReturnType<typeof useSampleFares>;

/** The prices of one trip for these vehicles. They are forgotten when the vehicles change. */
export function useSampleFares(vehicles: VehicleCatalogItem[]) {
  const [result, setResult] = useState<SampleResult | null>(null);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useApiFailure();
  const latest = useRef(0); // the number of the latest request: answers to earlier ones are dropped
  useOperationErrorPopup(failure?.message, 'fare-preview');

  const forget = useCallback(() => {
    latest.current += 1;
    setResult(null);
    setFailure(null);
    setBusy(false);
  }, [setFailure]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other vehicles have other prices
  useEffect(() => {
    forget();
    return () => {
      latest.current += 1;
    };
  }, [vehicles, forget]);

  const calculate = async ({ pickup, dropoff }: { pickup: LatLng; dropoff: LatLng }, hour?: number) => {
    if (vehicles.length === 0) return setFailure('Chưa tải được loại xe. Vui lòng thử lại.');
    latest.current += 1;
    const number = latest.current;
    setBusy(true);
    setFailure(null);
    const vehicleTypes = vehicles.map(({ key }) => key);
    const scheduledAt = hour === undefined ? undefined : nextWeekdayAt(hour).toISOString();
    try {
      const answer = await rideService.estimateMulti({ vehicleTypes, pickup, dropoff, scheduledAt });
      if (number === latest.current) setResult(answer);
    } catch (error) {
      if (number !== latest.current) return;
      setResult(null);
      setFailure(toApiFailure(error, 'Không tính được giá. Kiểm tra mạng hoặc đăng nhập.'));
    } finally {
      if (number === latest.current) setBusy(false);
    }
  };
  return { result, busy, hasFailed: failure !== null, calculate, forget };
}
