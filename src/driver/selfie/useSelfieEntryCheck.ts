import { useEffect, useEffectEvent, useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { useAuthStore } from '@/core/session/authStore';
import { resolveWithin } from '@/platform/resolveWithin';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { rideService } from '@/rides/service/rideService';
import { readDriverRecord } from './readDriverRecord';
import { needsDriverVerificationSelfie } from './selfieDayRule';

const RIDES_LIMIT_MS = 5_000;
const RIDES_RETRY_MS = 5_000;

/** `driver` is null if the record could not be read yet. */
type Entry =
  | { outcome: 'refused' }
  | { outcome: 'passed'; driver: DriverProfile | null }
  | { outcome: 'due'; driverId: string; driver: DriverProfile | null };

/**
 * Finds out whose record it is, and whether a selfie is due. Returns null until that is known. If none is due, or the
 * driver has an active ride, it calls `onPassed`. If the record is not the driver's, it ends the session.
 */
export function useSelfieEntryCheck(
  isDueAnyway: boolean,
  onPassed: (driver: DriverProfile | null) => void,
): Entry | null {
  const driverId = useAuthStore(({ profile, role }) => (role === 'driver' && profile?.id) || null);
  const [checked, setChecked] = useState<{ driverId: string | null; entry: Entry }>();

  const take = useEffectEvent((entry: Entry) => {
    setChecked({ driverId, entry });
    if (entry.outcome === 'passed') onPassed(entry.driver);
    if (entry.outcome === 'refused') {
      const leaving = useAuthStore.getState().signOut({ showPermissionIntroOnNextLogin: false });
      leaving.catch(() => undefined);
    }
  });

  useEffect(() => {
    const visit = new AbortController();
    const { signal } = visit;
    const check = async () => {
      const entry = await checkEntry(driverId, isDueAnyway, signal);
      if (signal.aborted) return;
      if (entry.outcome !== 'due' || isDueAnyway) return take(entry);

      const riding = isOnRide(entry.driverId, signal);
      const isRiding = await resolveWithin(riding, RIDES_LIMIT_MS, false);
      if (!isRiding && !signal.aborted) take(entry);
      if ((await riding) && !signal.aborted) take({ outcome: 'passed', driver: entry.driver });
    };
    void check();
    return () => visit.abort();
  }, [driverId, isDueAnyway]);

  return checked && checked.driverId === driverId ? checked.entry : null;
}

/** Never fails: if something cannot be found out, a selfie is due. */
async function checkEntry(driverId: string | null, isDueAnyway: boolean, signal: AbortSignal): Promise<Entry> {
  if (!driverId) return { outcome: 'refused' };
  let driver: DriverProfile | null = null;
  try {
    driver = await readDriverRecord(signal);
    if (driver.id !== driverId) return { outcome: 'refused' };
    const isDue = isDueAnyway || (await needsSelfie(driver));
    return isDue ? { outcome: 'due', driverId, driver } : { outcome: 'passed', driver };
  } catch (error) {
    const isRefusal = [401, 404].includes(answerStatus(error) ?? 0);
    return isRefusal ? { outcome: 'refused' } : { outcome: 'due', driverId, driver };
  }
}

/** Whether the driver has an active ride. Asks until the server answers. */
async function isOnRide(driverId: string, signal: AbortSignal): Promise<boolean> {
  while (!signal.aborted) {
    const rides = await rideService.history().catch(() => null);
    if (rides) return rides.some((ride) => ride.driverId === driverId && isDriverActiveStatus(ride.status));
    await new Promise((resolve) => setTimeout(resolve, RIDES_RETRY_MS));
  }
  return false;
}

const needsSelfie = ({ id, verificationSelfieAt, lastOfflineAt }: DriverProfile) =>
  needsDriverVerificationSelfie({ driverId: id, verificationSelfieAt, lastOfflineAt });
