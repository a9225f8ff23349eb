import { type NavigationProp, type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useMemo, useReducer, useRef, useSyncExternalStore } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { getSocket, onSocketLifecycle } from '@/core/api/socket';
import { isOffline, onConnectionChange } from '@/core/network/connectionMonitor';
import { useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { DriverRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { absenceSettled } from '../dispatch/absence';
import { useDriverStore } from '../dispatch/driverStore';
import { getDriverOnlineRecovery, type SwitchOutcome } from '../dispatch/onlineRecovery';
import type { DashboardGates } from './dashboardGates';
import type { HomeRecord } from './driverRecord';
import { moveOnlineSwitch } from './moveOnlineSwitch';
import type { OnlineRefusal } from './onlineRefusal';
import type { HomePosition } from './useDashboardPosition';
import type { HomeRequest } from './useHomeRequest';
import type { HomeBlock } from './useOnlineBlock';

interface Home {
  record: HomeRecord;
  gates: DashboardGates;
  request: HomeRequest;
  position: HomePosition;
  block: HomeBlock;
}

/** What the switch on the map shows, and what it calls. */
export interface OnlineSwitch {
  online: boolean;
  /** The driver wants to be online, but no offer can reach them: the app tries again by itself. */
  reconnecting: boolean;
  busy: boolean;
  disabled: boolean;
  onToggle(wanted: boolean): void;
}

/** Takes the driver online and offline, and back online after a lost connection. */
export function useOnlineSwitch({ record, gates, request, position, block }: Home): OnlineSwitch {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const account = useAuthStore(signedInAccount);
  const recovery = useMemo(() => getDriverOnlineRecovery(account), [account]);
  const [, showWish] = useReducer((count: number) => count + 1, 0); // `recovery` does not report when the wish changes
  const beginPermissionFlow = usePermissionAction();
  const latest = useLatest({ gates, request });
  const hasTakenSelfie = useRef(false); // for the present attempt to go online, and its repetitions

  const isInFront = useCallback(() => navigation.isFocused() && appState() === 'active', [navigation]);

  const onRefused = useCallback(
    (refusal: OnlineRefusal, goesOnline: boolean) => {
      if (!refusal) return;
      if (!navigation.isFocused()) {
        // A driver who has switched off and opened another page would go on getting rides.
        const text = !goesOnline && refusal.show === 'alert' && `Chưa tắt được hoạt động. ${refusal.text}`;
        if (text) void showQueuedAlert(refusal.title, text, { isCurrent: captureApiAuthSession() });
        return;
      }
      if (refusal.show === 'dialog') return block.show(refusal);
      // Right after a selfie, another one would not help: the driver reads the text instead.
      if (refusal.show === 'selfie' && !hasTakenSelfie.current) {
        return navigation.navigate('DriverSelfieGate', { enableSearchAfterVerification: true });
      }
      void showQueuedAlert(refusal.title, refusal.text, { isCurrent: navigation.isFocused });
    },
    [navigation, block.show],
  );

  const toggleOnline = useCallback(
    async (goesOnline: boolean, byItself = false): Promise<SwitchOutcome> => {
      const { gates, request } = latest.current;
      if (goesOnline && !(byItself ? gates.onlineReady : gates.screenReady)) return 'retry';

      const outcome = await request.run(async (running) => {
        if (!byItself) recovery.choose(goesOnline);
        const release = record.hold();
        try {
          return await moveOnlineSwitch({
            goesOnline,
            byItself,
            request: running,
            record,
            recovery,
            isInFront,
            hasIntroduced: () => latest.current.gates.hasIntroduced,
            onPosition: position.show,
            onRefused(refusal) {
              const interruptsRide = byItself && latest.current.gates.isOnRide && refusal?.show === 'selfie';
              // During a ride, the camera opens only when the driver presses the switch.
              if (!interruptsRide) onRefused(refusal, goesOnline);
            },
          });
        } finally {
          release();
        }
      });
      if (!outcome || outcome === 'dropped') return 'retry';

      if (!byItself && outcome !== 'success') recovery.finish(outcome, performance.now());
      showWish();
      if (byItself) void record.read().catch(() => {});
      else void record.loadDriverProfile(); // an alert tells the driver if that fails
      if (outcome === 'success' && goesOnline && !byItself) allowPushes(beginPermissionFlow()).catch(() => {});
      return outcome;
    },
    [latest, recovery, record, isInFront, position, onRefused, beginPermissionFlow],
  );

  /** Brings a driver back online who wants to be. */
  const resumeOnline = useEffectEvent(async (force: boolean) => {
    await absenceSettled();
    const { gates, request } = latest.current;
    const isPossible = gates.onlineReady && isInFront() && !request.isRunning() && (force || getSocket()?.connected);
    if (!isPossible || !recovery.begin(performance.now(), force)) return;
    recovery.finish(await toggleOnline(true, true), performance.now());
    showWish();
  });

  const { onRead, onRefresh } = record;
  useEffect(
    () =>
      onRead(({ driver: { isOnline, eligibility, adminForcedOfflineAt } }) => {
        recovery.observe(isOnline, eligibility?.canReceiveRides, Boolean(adminForcedOfflineAt));
        showWish();
      }),
    [onRead, recovery],
  );
  useEffect(
    () =>
      onRefresh(({ driver, before }) => {
        if (before?.isOnline && !driver.isOnline) useDriverStore.getState().dismissRequest();
        void resumeOnline(true);
      }),
    [onRefresh],
  );
  useEffect(() => position.onAccepted(() => void resumeOnline(false)), [position]);
  const { busy } = request;
  useEffect(() => {
    if (!busy) void resumeOnline(false); // while the request ran, this attempt may have become due
  }, [busy]);
  useEffect(
    () =>
      onSocketLifecycle((kind) => {
        if (kind === 'disconnect' || kind === 'connect_error') recovery.interrupted();
      }),
    [recovery],
  );

  const goOnlineAfterSelfie = useCallback(() => {
    hasTakenSelfie.current = true;
    void toggleOnline(true);
  }, [toggleOnline]);
  useSearchOnOpen(gates.onlineReady, goOnlineAfterSelfie);

  const { isOnline, screenReady, onlineBlocked, hasIntroduced } = gates;
  const canExplain = screenReady && (onlineBlocked || hasIntroduced);
  const isPhoneOffline = useSyncExternalStore(onConnectionChange, isOffline);
  const isServerLost = useNetworkNoticeStore(({ incidentActive }) => incidentActive);
  const reconnecting = isOnline ? isPhoneOffline || isServerLost : recovery.wantsOnline;
  const online = isOnline && !reconnecting;
  // A driver who is online or reconnecting can always switch off.
  const disabled = !isOnline && !reconnecting && !canExplain;
  return useMemo(
    () => ({
      online,
      reconnecting,
      busy,
      disabled,
      onToggle(wanted) {
        hasTakenSelfie.current = false;
        void toggleOnline(wanted);
      },
    }),
    [online, reconnecting, busy, disabled, toggleOnline],
  );
}

/** If going online needed a selfie, the driver goes online by itself after it, once. */
function useSearchOnOpen(onlineReady: boolean, goOnline: () => void): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const { params } = useRoute<RouteProp<DriverRoutes, 'DriverDashboard'>>();
  const isFocused = useIsFocused();
  const isUsed = useRef(false);
  const isWanted = params?.enableSearchOnOpen === true && onlineReady && isFocused;

  useEffect(() => {
    if (!isWanted || isUsed.current) return;
    isUsed.current = true;
    navigation.setParams({ enableSearchOnOpen: undefined });
    goOnline();
  }, [isWanted, navigation, goOnline]);
}

/** Offers during a ride come as notifications, so the driver is asked for the permission when they go online. */
async function allowPushes(scope: PermissionActionScope): Promise<void> {
  const { registerRelayPushNotifications } = await import('@/notifications/push/pushRegistration');
  await registerRelayPushNotifications({ ...scope, remindWhenDisabled: true });
}
