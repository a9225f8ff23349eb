import { type ReactNode, useCallback, useState } from 'react';
import { StyleSheet } from 'react-native';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { useDriverStore } from '../dispatch/driverStore';
import { DashboardWork } from './DashboardWork';
import { type Home, type HomePanel, HomeProvider } from './home';
import { useDashboardCamera } from './useDashboardCamera';
import { useDashboardGates } from './useDashboardGates';
import { useDashboardPosition } from './useDashboardPosition';
import { useDriverRecord } from './useDriverRecord';
import { useHomeLayout } from './useHomeLayout';
import { useHomeRequest } from './useHomeRequest';
import { useOnlineBlock } from './useOnlineBlock';
import { useOnlineSwitch } from './useOnlineSwitch';

/**
 * Around the home: knows what its parts show, and does what they ask for. It is drawn again for each step of the start and
 * each change, the parts only for what they read with `useHome`.
 */
export function HomeOwner({ children }: { children: ReactNode }) {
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

  const [isMapDrawn, setMapDrawn] = useState(false);
  const onMapDrawn = useCallback(() => setMapDrawn(true), []);

  const layout = useHomeLayout();
  const now = { record, gates, request, camera, position, block, onlineSwitch, layout };
  const home: Home = { ...now, panel, openPanel, onMapDrawn, onSynced, onIntroduced };
  return (
    <HomeProvider home={home}>
      <FirstScreenView ready={gates.hasSynced && gates.isUpdateCleared && isMapDrawn} style={styles.page}>
        <DashboardWork {...home} />
        {children}
      </FirstScreenView>
    </HomeProvider>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
