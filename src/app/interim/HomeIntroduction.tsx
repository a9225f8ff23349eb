import { useIsFocused } from '@react-navigation/native';
import { useContext, useEffect, useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { StartupScreenLayout } from '@/core/screen/startupLayout';
import { driverService } from '@/rides/service/driverService';

const DevicePermissionIntro = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/maps/permissionIntroduction/DevicePermissionIntro')).DevicePermissionIntro;
});

/** The permission introduction of the driver's plain home. Nothing of it is loaded before the page is on screen. */
export function HomeIntroduction() {
  const isStarting = useContext(StartupScreenLayout) !== null;
  return isStarting ? null : <Introduction />;
}

function Introduction() {
  const isFocused = useIsFocused();
  return <DevicePermissionIntro role="driver" focused={isFocused} enabled={useDriverVehicle()} />;
}

/** The check for updates depends on the vehicle, and comes before the introduction. */
function useDriverVehicle(): boolean {
  const { markDriverEntryReady } = useAppUpdateEntry();
  const [isKnown, setIsKnown] = useState(false);

  useEffect(() => {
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
  }, [markDriverEntryReady]);
  return isKnown;
}
