import { useContext, useLayoutEffect, useMemo, useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { appUpdateAudience } from '@/core/config/appUpdateRules';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { useDriverStore } from '../dispatch/driverStore';
import { dashboardGates } from './dashboardGates';

/** What the home may do at this moment. `onSynced` and `onIntroduced` hold for the account that is signed in. */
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

/** Whether the installed build is good enough. That depends on the vehicle, which only the driver's record tells. */
function useUpdateCleared(driver: DriverProfile | null): boolean {
  const { driverCategory, markDriverEntryReady, clearedAudience } = useAppUpdateEntry();
  const category = driver?.onboarding?.version === 2 ? driver.vehicleCategory : null;
  useLayoutEffect(() => {
    if (category) markDriverEntryReady(category);
  }, [category, markDriverEntryReady]);

  const audience = appUpdateAudience('driver', driverCategory);
  return audience === null || audience === clearedAudience;
}
