import { useEffect } from 'react';
import type { RideStatus } from '../record/ride';
import { startRideStatusRecovery } from './rideStatusRecovery';

/** Keeps a running ride current where the socket fails. A change of its status reads it at once, unless a read told it. */
export function useRideStatusRecovery(
  rideId: string | null | undefined,
  status: RideStatus | null | undefined,
  enabled: boolean,
  refresh: () => Promise<unknown>,
  isJustRead?: () => boolean,
): void {
  useEffect(() => {
    if (!enabled || !rideId || status === 'CANCELLED' || status === 'COMPLETED') return;
    return startRideStatusRecovery(status, refresh, isJustRead?.());
  }, [rideId, status, enabled, refresh, isJustRead]);
}
