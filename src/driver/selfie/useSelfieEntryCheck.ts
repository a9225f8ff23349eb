import { useEffect, useEffectEvent, useState } from 'react';
import { answerStatus } from '@/core/api/apiErrors';
import { failAfter } from '@/core/api/resolveWithin';
import { useAuthStore } from '@/core/session/authStore';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { readDriverRecord } from './readDriverRecord';
import { needsDriverVerificationSelfie } from './selfieDayRule';

/** `due` without a record: it could not be read yet. */
type Entry =
  | { outcome: 'refused' }
  | { outcome: 'passed'; driver: DriverProfile }
  | { outcome: 'due'; driverId: string; driver: DriverProfile | null };

/**
 * Whose record it is, and whether a selfie is due: null while that is being found out. Without need of one `onPassed` is
 * called; a session that is not the driver's ends.
 */
export function useSelfieEntryCheck(isDueAnyway: boolean, onPassed: (driver: DriverProfile) => void): Entry | null {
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
    checkEntry(driverId, isDueAnyway, signal).then((entry) => signal.aborted || take(entry));
    return () => visit.abort();
  }, [driverId, isDueAnyway]);

  return checked && checked.driverId === driverId ? checked.entry : null;
}

/** Never fails: when something cannot be found out, a selfie is due. */
async function checkEntry(driverId: string | null, isDueAnyway: boolean, signal: AbortSignal): Promise<Entry> {
  if (!driverId) return { outcome: 'refused' };
  let driver: DriverProfile | null = null;
  try {
    driver = await readDriverRecord(signal);
    if (driver.id !== driverId) return { outcome: 'refused' };
    const isDue = isDueAnyway || (await failAfter(5_000, needsSelfie(driver)));
    return isDue ? { outcome: 'due', driverId, driver } : { outcome: 'passed', driver };
  } catch (error) {
    const isRefusal = [401, 404].includes(answerStatus(error) ?? 0);
    return isRefusal ? { outcome: 'refused' } : { outcome: 'due', driverId, driver };
  }
}

const needsSelfie = ({ id, verificationSelfieAt, lastOfflineAt }: DriverProfile) =>
  needsDriverVerificationSelfie({ driverId: id, verificationSelfieAt, lastOfflineAt });
