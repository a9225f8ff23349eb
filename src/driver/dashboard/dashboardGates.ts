import type { DriverProfile } from '@/rides/service/driverProfile';
import { isDriverProfileOnlineBlock } from '../panels/onlineBlocks';

interface HomeState {
  driver: DriverProfile | null;
  /** Who is signed in. */
  account: string | null;
  isStarting: boolean;
  /** The installed build is good enough for this driver. */
  isUpdateCleared: boolean;
  /** The first sync of this session has ended. */
  hasSynced: boolean;
  /** The permissions have been explained in this session. */
  hasIntroduced: boolean;
  /** The driver has an active ride. */
  isOnRide: boolean;
}

export interface DashboardGates
  extends Pick<HomeState, 'isUpdateCleared' | 'hasSynced' | 'hasIntroduced' | 'isOnRide'> {
  isOnline: boolean;
  /** The dossier keeps the driver offline. */
  onlineBlocked: boolean;
  /** The switch can be pressed. It may still only say why the driver cannot go online. */
  screenReady: boolean;
  serviceReady: boolean;
  /** Going online is possible, as far as the app knows. */
  onlineReady: boolean;
  /** The phone's position is followed. */
  locationActive: boolean;
}

/** What the home may do at this moment. */
export function dashboardGates(state: HomeState): DashboardGates {
  const { driver, account, isStarting, isUpdateCleared, hasSynced, hasIntroduced, isOnRide } = state;
  const refusedFor = driver?.eligibility?.canReceiveRides === false ? driver.eligibility.code : null;
  const onlineBlocked = driver?.onboarding?.pending === true || isDriverProfileOnlineBlock(refusedFor);

  const screenReady = hasSynced && driver !== null && driver.id === account && !isStarting && isUpdateCleared;
  const serviceReady = screenReady && !onlineBlocked;
  const onlineReady = serviceReady && hasIntroduced;
  return {
    isUpdateCleared,
    hasSynced,
    hasIntroduced,
    isOnRide,
    isOnline: driver?.isOnline === true,
    onlineBlocked,
    screenReady,
    serviceReady,
    onlineReady,
    locationActive: onlineReady || (serviceReady && isOnRide),
  };
}
