import { useCallback, useEffect, useState } from 'react';
import type { Ride, RideStatus } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';

type Permission = 'allowed' | 'denied' | 'unavailable';

const ASKED_WHILE: readonly RideStatus[] = ['ACCEPTED', 'ARRIVED', 'ON_RIDE'];

/**
 * Whether the rider may change the drop-off. The server is asked again after each change of the ride's status or
 * drop-off.
 */
export function useDropoffChangePermission({ id, status, dropoffChangedAt }: Ride) {
  const [tries, setTries] = useState(0);
  const key = ASKED_WHILE.includes(status) ? [id, status, dropoffChangedAt ?? '', tries].join('|') : null;
  const [answer, setAnswer] = useState<{ key: string; permission: Permission } | null>(null);

  useEffect(() => {
    if (!key) return;
    const request = new AbortController();
    readPermission(id, request.signal).then((permission) => {
      if (!request.signal.aborted) setAnswer({ key, permission });
    });
    return () => request.abort();
  }, [id, key]);

  const askAgain = useCallback(() => setTries((before) => before + 1), []);
  return { permission: answer && answer.key === key ? answer.permission : null, askAgain };
}

async function readPermission(rideId: string, signal: AbortSignal): Promise<Permission> {
  try {
    const { allowed } = await rideService.dropoffChangePolicy(rideId, signal);
    return allowed === true ? 'allowed' : 'denied';
  } catch {
    return 'unavailable';
  }
}
