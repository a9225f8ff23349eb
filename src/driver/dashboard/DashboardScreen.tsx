import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { accessEntryReady } from '@/core/diagnostics/accessDiagnostics';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { useDriverStore } from '../dispatch/driverStore';
import { DashboardControls } from './DashboardControls';
import { DashboardDrawer } from './DashboardDrawer';
import { DashboardMap } from './DashboardMap';
import { DashboardModals } from './DashboardModals';
import { DashboardSheet } from './DashboardSheet';
import { DashboardTopBar } from './DashboardTopBar';
import { DashboardWork } from './DashboardWork';
import type { Home, HomePanel } from './home';
import { useDashboardCamera } from './useDashboardCamera';
import { useDashboardGates } from './useDashboardGates';
import { useDashboardPosition } from './useDashboardPosition';
import { useDriverRecord } from './useDriverRecord';
import { useHomeLayout } from './useHomeLayout';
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
  const position = useDashboardPosition({ gates, request, camera });

  const hasRelayOffer = useDriverStore((state) => state.pendingRelayOffer !== null);
  const isIdle = !request.busy && panel === null && !gates.isOnRide && !hasRelayOffer;
  const block = useOnlineBlock(record, gates.screenReady && isIdle);
  const onlineSwitch = useOnlineSwitch({ record, gates, request, position, block });

  const now = { record, gates, request, camera, position, block, onlineSwitch };
  const home: Home = { ...now, panel, openPanel, onSynced, onIntroduced };
  const layout = useHomeLayout();
  const [isMapDrawn, setMapDrawn] = useState(false);
  const onMapDrawn = useCallback(() => setMapDrawn(true), []);
  useEffect(() => accessEntryReady('driver'), []);
  const isCovered = panel === 'menu';
  const covered = { inert: isCovered }; // for the keys of a browser; phones know nothing of it

  return (
    <FirstScreenView ready={gates.hasSynced && gates.isUpdateCleared && isMapDrawn} style={styles.page}>
      <DashboardWork {...home} />
      <View {...covered} aria-hidden={isCovered} collapsable={false} style={styles.content}>
        <DashboardMap {...home} layout={layout} onDrawn={onMapDrawn} />
        <DashboardTopBar {...home} layout={layout} />
        <DashboardSheet {...home} layout={layout} />
        {!isCovered && <DashboardControls {...home} layout={layout} />}
      </View>
      {isCovered && <DashboardDrawer {...home} layout={layout} />}
      <DashboardModals {...home} />
    </FirstScreenView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page }, content: { flex: 1 } });
