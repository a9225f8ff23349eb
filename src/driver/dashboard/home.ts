import type { DashboardGates } from './dashboardGates';
import type { HomeCamera } from './useDashboardCamera';
import type { HomePosition } from './useDashboardPosition';
import type { HomeRecord } from './useDriverRecord';
import type { HomeRequest } from './useHomeRequest';
import type { HomeBlock } from './useOnlineBlock';
import type { OnlineSwitch } from './useOnlineSwitch';

/** What can lie over the home: its menu, or the invite. */
export type HomePanel = 'menu' | 'referralQr' | null;

/** What `DashboardScreen` owns and hands down. Each part of the home takes what it needs: `Pick<Home, 'gates'>`. */
export interface Home {
  record: HomeRecord;
  gates: DashboardGates;
  request: HomeRequest;
  camera: HomeCamera;
  position: HomePosition;
  block: HomeBlock;
  onlineSwitch: OnlineSwitch;

  panel: HomePanel;
  openPanel(panel: HomePanel): void;
  /** The home has been brought up to date. */
  onSynced(): void;
  /** The permissions have been explained. */
  onIntroduced(): void;
}
