import { useContext, useLayoutEffect, useMemo, useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { appUpdateAudience } from '@/core/config/appUpdateRules';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { useDriverStore } from '../dispatch/driverStore';
import { dashboardGates } from './dashboardGates';

/** What the home may do so far, and what else tells it: the first sync and the introduction, once in each session. */
export function useDashboardGates(driver: DriverProfile | null) {
  const account = useAuthStore(signedInAccount);
  const isStarting = useContext(StartupScreenLayout) !== null;
  const isOnRide = useDriverStore((state) => isDriverActiveStatus(state.activeRide?.status));
  const [syncedIn, setSyncedIn] = useState<string | null>(null);
  const [introducedIn, setIntroducedIn] = useState<string | null>(null);

  const gates = dashboardGates({
    driver,
    account,
    isStarting,
    isUpdateCleared: useUpdateCleared(driver),
    hasSynced: account !== null && syncedIn === account,
    hasIntroduced: account !== null && introducedIn === account,
    isOnRide,
  });
  const marks = useMemo(
    () => ({ onSynced: () => setSyncedIn(account), onIntroduced: () => setIntroducedIn(account) }),
    [account],
  );
  return { gates, ...marks };
}

/** Whether the installed build is good enough. Which one that is depends on the vehicle, which only the record tells. */
function useUpdateCleared(driver: DriverProfile | null): boolean {
  const { driverCategory, markDriverEntryReady, clearedAudience } = useAppUpdateEntry();
  const category = driver?.onboarding?.version === 2 ? driver.vehicleCategory : null;
  useLayoutEffect(() => {
    if (category) markDriverEntryReady(category);
  }, [category, markDriverEntryReady]);

  const audience = appUpdateAudience('driver', driverCategory);
  return audience === null || audience === clearedAudience;
}
