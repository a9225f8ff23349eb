import { useIsFocused } from '@react-navigation/native';
import { useContext, useEffect, useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { useAuthStore } from '@/core/session/authStore';
import { driverService } from '@/rides/service/driverService';

const DevicePermissionIntro = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/maps/permissionIntroduction/DevicePermissionIntro')).DevicePermissionIntro;
});

/** The permission introduction of a plain home page. Nothing of it is loaded before the page is on screen. */
export function HomeIntroduction() {
  const isStarting = useContext(StartupScreenLayout) !== null;
  return isStarting ? null : <Introduction />;
}

function Introduction() {
  const role = useAuthStore((state) => state.role);
  const focused = useIsFocused();
  const isVehicleKnown = useDriverVehicle(role === 'driver');
  return <DevicePermissionIntro role={role} focused={focused} enabled={role === 'rider' || isVehicleKnown} />;
}

/** The check for updates depends on the vehicle, and comes before the introduction. */
function useDriverVehicle(isDriver: boolean): boolean {
  const { markDriverEntryReady } = useAppUpdateEntry();
  const [isKnown, setIsKnown] = useState(false);

  useEffect(() => {
    if (!isDriver) return;
    const request = new AbortController();
    const { signal } = request;
    const read = async () => {
      const driver = await driverService.getMe({ silent: true, signal }).catch(() => null);
      if (signal.aborted) return;
      if (driver?.vehicleCategory) markDriverEntryReady(driver.vehicleCategory);
      setIsKnown(true);
    };
    void read();
    return () => request.abort();
  }, [isDriver, markDriverEntryReady]);
  return isKnown;
}
