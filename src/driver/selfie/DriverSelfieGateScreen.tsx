import { CommonActions, useIsFocused } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useState } from 'react';
import { useAppUpdateEntry } from '@/core/config/AppUpdateEntryProvider';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAppActive } from '@/core/screen/useAppActive';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { SelfiePage } from './SelfiePage';
import { useSelfieEntryCheck } from './useSelfieEntryCheck';

/** Most starts of the app need no camera. */
const SelfieScan = lazyScreen(async () => (await import('./SelfieScan')).SelfieScan);

/** Stands before the driver's home: whoever has not taken today's selfie nods into the camera first. A ride goes before. */
export function DriverSelfieGateScreen({
  navigation,
  route,
}: NativeStackScreenProps<DriverRoutes, 'DriverSelfieGate'>) {
  const { markDriverEntryReady } = useAppUpdateEntry();
  const isFocused = useIsFocused();
  const active = useAppActive() && isFocused;
  const [scans, setScans] = useState(0);
  const goesOnline = route.params?.enableSearchAfterVerification === true;

  const openHome = (driver: DriverProfile | null) => {
    if (driver?.vehicleCategory) markDriverEntryReady(driver.vehicleCategory);
    const home = { name: 'DriverDashboard', params: goesOnline ? { enableSearchOnOpen: true } : undefined };
    navigation.dispatch((state) => {
      const place = state.routes.findIndex(({ key }) => key === route.key);
      const above = state.routes.slice(place + 1); // an offer may have opened meanwhile
      return CommonActions.reset({ ...state, index: above.length, routes: [home, ...above] });
    });
  };
  // The server has asked for a selfie when the driver comes from the switch, whatever this phone remembers.
  const entry = useSelfieEntryCheck(goesOnline, openHome);

  if (entry?.outcome === 'refused') return null;
  if (entry?.outcome !== 'due') return <SelfiePage checkingEntry />;
  return (
    <SelfieScan
      key={`${entry.driverId} ${scans} ${active}`}
      driverId={entry.driverId}
      driver={entry.driver}
      active={active}
      onVerified={openHome}
      onRescan={() => setScans((count) => count + 1)}
    />
  );
}
