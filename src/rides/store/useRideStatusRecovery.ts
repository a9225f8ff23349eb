import { useEffect } from 'react';
import type { RideStatus } from '../record/ride';
import type { ReadOptions } from '../service/sharedRideOperations';
import { startRideStatusRecovery } from './rideStatusRecovery';

/** Reads a running ride repeatedly, in case its events get lost, and at once when its status changes. */
export function useRideStatusRecovery(
  rideId: string | null | undefined,
  status: RideStatus | null | undefined,
  enabled: boolean,
  refresh: (options?: ReadOptions) => Promise<unknown>,
): void {
  useEffect(() => {
    if (!enabled || !rideId || status === 'CANCELLED' || status === 'COMPLETED') return;
    return startRideStatusRecovery(status, refresh);
  }, [rideId, status, enabled, refresh]);
}
