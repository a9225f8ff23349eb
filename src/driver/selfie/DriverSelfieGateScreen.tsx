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

/** Loaded only when needed, because most starts of the app need no camera. */
const SelfieScan = lazyScreen(async () => (await import('./SelfieScan')).SelfieScan);

/**
 * Comes before the driver's home. Drivers who have not taken today's selfie take it here, by nodding into the camera. Those
 * with an active ride go on to the home without one.
 */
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
      const above = state.routes.slice(place + 1); // an offer may have opened in between
      return CommonActions.reset({ ...state, index: above.length, routes: [home, ...above] });
    });
  };
  // A driver who comes from the switch was asked for a selfie by the server, whatever this phone remembers.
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
