import { useEffect } from 'react';
import type { RideStatus } from '../record/ride';
import { startRideStatusRecovery } from './rideStatusRecovery';

/** Keeps a running ride current where the socket fails. A change of its status reads it at once. */
export function useRideStatusRecovery(
  rideId: string | null | undefined,
  status: RideStatus | null | undefined,
  enabled: boolean,
  refresh: (options: { isRepeated: boolean }) => Promise<unknown>,
): void {
  useEffect(() => {
    if (!enabled || !rideId || status === 'CANCELLED' || status === 'COMPLETED') return;
    return startRideStatusRecovery(status, refresh);
  }, [rideId, status, enabled, refresh]);
}
