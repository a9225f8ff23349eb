import { useIsFocused } from '@react-navigation/native';
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet } from 'react-native';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { LocationFix } from '@/core/geo/locationFix';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { useDriverStore } from '../dispatch/driverStore';
import { DashboardWork } from './DashboardWork';
import type { DashboardGates } from './dashboardGates';
import { type HomeRecord, useDriverRecord } from './driverRecord';
import { type HomeCamera, useDashboardCamera } from './useDashboardCamera';
import { useDashboardGates } from './useDashboardGates';
import { type HomePosition, useDashboardPosition } from './useDashboardPosition';
import { type HomeLayout, useHomeLayout } from './useHomeLayout';
import { type HomeRequest, useHomeRequest } from './useHomeRequest';
import { type HomeBlock, useOnlineBlock } from './useOnlineBlock';
import { type OnlineSwitch, useOnlineSwitch } from './useOnlineSwitch';

/** What can cover the home: its menu, or the invite. */
export type HomePanel = 'menu' | 'referralQr' | null;

/**
 * What `HomeOwner` holds. The parts of the home select from it what they draw: `useHome(({ gates }) => gates.isOnline)`.
 */
export interface Home {
  record: HomeRecord;
  gates: DashboardGates;
  request: HomeRequest;
  camera: HomeCamera;
  position: HomePosition;
  block: HomeBlock;
  onlineSwitch: OnlineSwitch;
  layout: HomeLayout;

  panel: HomePanel;
  openPanel(panel: HomePanel): void;
  /** The map has been drawn. */
  onMapDrawn(): void;
  /** The home has been brought up to date. */
  onSynced(): void;
  /** The permissions have been explained. */
  onIntroduced(): void;
}

const HomeContext = createContext<StoreApi<Home> | null>(null);

/**
 * Wraps the home and holds its state. It is drawn again after each change, its parts only when a value changes that they
 * read with `useHome`.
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
  const [store] = useState(() => createStore(() => home));
  useLayoutEffect(() => store.setState(home));
  return (
    <HomeContext value={store}>
      <FirstScreenView ready={gates.hasSynced && gates.isUpdateCleared && isMapDrawn} style={styles.page}>
        <DashboardWork {...home} />
        {children}
      </FirstScreenView>
    </HomeContext>
  );
}

/**
 * Selects one value of the home's state. `select` must not create an object: a new one each time would draw without end.
 */
export function useHome<Value>(select: (home: Home) => Value): Value {
  const store = useContext(HomeContext);
  if (!store) throw new Error('useHome phải nằm trong HomeOwner.');
  return useStore(store, select);
}

/** The driver's position as the home shows it. It does not change while another screen covers the home. */
export function useSeenLocation(): LocationFix | null {
  const { location } = useHome(({ position }) => position);
  return useSyncExternalStore(useIsFocused() ? location.subscribe : subscribeToNothing, location.getDrawn);
}

const subscribeToNothing = () => () => {};

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
