import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { DashboardGates } from './dashboardGates';
import type { HomeCamera } from './useDashboardCamera';
import type { HomePosition } from './useDashboardPosition';
import type { HomeRecord } from './useDriverRecord';
import type { HomeLayout } from './useHomeLayout';
import type { HomeRequest } from './useHomeRequest';
import type { HomeBlock } from './useOnlineBlock';
import type { OnlineSwitch } from './useOnlineSwitch';

/** What can lie over the home: its menu, or the invite. */
export type HomePanel = 'menu' | 'referralQr' | null;

/** What `HomeOwner` owns. Each part of the home reads of it what it draws: `useHome(({ gates }) => gates.isOnline)`. */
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
  /** The map can be looked at. */
  onMapDrawn(): void;
  /** The home has been brought up to date. */
  onSynced(): void;
  /** The permissions have been explained. */
  onIntroduced(): void;
}

const HomeContext = createContext<StoreApi<Home> | null>(null);

/** Gives the home to its parts. A change draws those that read what has changed, and none of the others. */
export function HomeProvider({ home, children }: { home: Home; children: ReactNode }) {
  const [store] = useState(() => createStore(() => home));
  useLayoutEffect(() => store.setState(home), [store, home]);
  return <HomeContext value={store}>{children}</HomeContext>;
}

/** Selects one value that the home holds. An object made by `select` would be a new one each time, and draw without end. */
export function useHome<Value>(select: (home: Home) => Value): Value {
  const store = useContext(HomeContext);
  if (!store) throw new Error('useHome phải nằm trong HomeProvider.');
  return useStore(store, select);
}
