import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { useDriverStore } from '../dispatch/driverStore';
import { DashboardWork } from './DashboardWork';
import type { Home, HomePanel } from './home';
import { useDashboardCamera } from './useDashboardCamera';
import { useDashboardGates } from './useDashboardGates';
import { useDashboardPosition } from './useDashboardPosition';
import { useDriverRecord } from './useDriverRecord';
import { useHomeRequest } from './useHomeRequest';
import { useOnlineBlock } from './useOnlineBlock';
import { useOnlineSwitch } from './useOnlineSwitch';

/** The driver's home: a map, the switch that brings rides, and the way to everything else. */
export function DashboardScreen() {
  const [panel, openPanel] = useState<HomePanel>(null);
  const record = useDriverRecord();
  const { gates, onSynced, onIntroduced } = useDashboardGates(record.driver);
  const request = useHomeRequest();
  const camera = useDashboardCamera();
  const position = useDashboardPosition({ record, gates, request, camera });

  const hasRelayOffer = useDriverStore((state) => state.pendingRelayOffer !== null);
  const isIdle = !request.busy && panel === null && !gates.isOnRide && !hasRelayOffer;
  const block = useOnlineBlock(record, gates.screenReady && isIdle);
  const onlineSwitch = useOnlineSwitch({ record, gates, request, position, block });

  const now = { record, gates, request, camera, position, block, onlineSwitch };
  const home: Home = { ...now, panel, openPanel, onSynced, onIntroduced };
  return (
    <FirstScreenView ready={gates.hasSynced && gates.isUpdateCleared} style={styles.page}>
      <DashboardWork {...home} />
    </FirstScreenView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
