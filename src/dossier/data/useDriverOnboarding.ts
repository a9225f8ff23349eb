import { useEffect } from 'react';
import { extractApiError } from '@/core/api/apiErrors';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { DRIVER_ONBOARDING_UPDATED_EVENT } from '../fields/fieldKeys';
import {
  isOlder,
  type KnownDossier,
  peekDriverOnboardingCache,
  readDriverOnboardingCache,
  storeDriverOnboardingCache,
  subscribeDriverOnboardingCache,
} from './dossierCache';
import { driverOnboardingService } from './driverOnboardingService';

/**
 * The driver's dossier for a screen: first the last known one, then the server's. What one screen reads or sends
 * reaches all others through the cache.
 */
export function useDriverOnboarding() {
  const userId = useAuthStore((state) => signedInAccount(state) ?? '');
  const { value, take, ...reading } = useServerRecord<KnownDossier>({
    subject: 'driver-dossier',
    known: () => peekDriverOnboardingCache(userId),
    read: ({ signal }) => readDossier(userId, signal),
    isOlder: (next, shown) => isOlder(next.view, shown.view),
    events: { [DRIVER_ONBOARDING_UPDATED_EVENT]: () => true },
  });
  const { pullRefreshing, runPullRefresh } = usePullToRefresh(userId);

  useEffect(() => {
    void readDriverOnboardingCache(userId);
    return subscribeDriverOnboardingCache(userId, take);
  }, [userId, take]);

  return {
    /** Null if there is none, or if it is not known yet. */
    view: value?.view ?? null,
    /** True until the first answer or failure. */
    loading: reading.loading && value === null,
    /** What is shown is being read again. */
    refreshing: reading.loading && value !== null,
    /** Why the last reading failed, until another has succeeded. */
    error: reading.error === null ? null : extractApiError(reading.error, 'Không tải được kết quả xác minh.'),
    refresh: reading.refresh,
    pullRefreshing,
    pullRefresh: () => runPullRefresh(reading.refresh),
    /** Takes a dossier that the screen has received, usually as the answer to a send. */
    replace: (view: DriverOnboardingView) => keepDossier(userId, view),
  };
}

async function readDossier(userId: string, signal: AbortSignal): Promise<KnownDossier> {
  const view = await driverOnboardingService.getMine(signal);
  const known = peekDriverOnboardingCache(userId);
  // Dossiers do not disappear. If the server finds none, keep the known one: a form may be open on it.
  if (!view && known?.view) throw new Error('The server has lost the dossier that it had.');
  keepDossier(userId, view);
  return peekDriverOnboardingCache(userId) ?? { view };
}

/**
 * Shows the dossier on every screen, and stores it on the phone. Its photos are downloaded afterwards, even if the
 * driver leaves the screen.
 */
function keepDossier(userId: string, view: DriverOnboardingView | null): void {
  const isSameAccount = () => signedInAccount(useAuthStore.getState()) === userId;
  const token = useAuthStore.getState().token ?? '';
  storeDriverOnboardingCache(userId, token, view, isSameAccount).catch(() => {}); // only storing the files can fail
}
