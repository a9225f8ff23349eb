import { type NavigationProp, useFocusEffect, useNavigation, useNavigationState } from '@react-navigation/native';
import { useCallback, useEffect } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { refreshUnreadCounts } from '@/notifications/unreadCounts';
import { showRideNotice, useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { DispatchState } from '../dispatch/dispatchState';
import { useDriverStore } from '../dispatch/driverStore';
import { shouldPollDriverOffers } from '../dispatch/offerPollRules';
import { presentRelayOffer } from '../dispatch/presentRelayOffer';
import { useDriverDailyLocation } from '../position/useDriverDailyLocation';
import type { DashboardGates } from './dashboardGates';
import type { HomeRecord } from './driverRecord';
import { startOfferPoll } from './offerPoll';
import { type HomePosition, useMissingPosition } from './useDashboardPosition';

interface Work {
  record: HomeRecord;
  gates: DashboardGates;
  position: HomePosition;
  onSynced(): void;
}

/** Keeps the home, the offers and the rides up to date. Draws nothing. */
export function DashboardWork({ record, gates, position, onSynced }: Work) {
  const token = useAuthStore((state) => state.token);
  const isOnline = record.driver?.isOnline === true;
  useDashboardFocusSync(record, onSynced);
  useFoundRide();
  useDispatchEvents(isOnline);
  useOfferPoll(isOnline, position);
  useRelayOfferHandOff();
  useMissingPosition({ gates, position });
  useDriverDailyLocation(record.driver?.id, token, gates.onlineReady);
  return null;
}

/** Drivers with a ride or a reservation get its events, even while they are offline. */
function useDispatchEvents(isOnline: boolean): void {
  const hasRide = useDriverStore(hasOwnRide);
  const isListening = isOnline || hasRide;
  useEffect(() => {
    const { subscribe, unsubscribe } = useDriverStore.getState();
    if (isListening) subscribe();
    else unsubscribe();
  }, [isListening]);
}

const hasOwnRide = ({ activeRide, heldRelayRide, homeScheduledRides }: DispatchState) =>
  activeRide !== null || heldRelayRide !== null || homeScheduledRides.length > 0;

/** Asks for offers, also while other screens cover the home. */
function useOfferPoll(isOnline: boolean, { refreshLocation }: HomePosition): void {
  const rideId = useDriverStore((state) => state.activeRide?.id);
  const status = useDriverStore((state) => state.activeRide?.status);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another ride starts a new poll at once
  useEffect(() => {
    const ride = status ? { status } : null;
    if (!isOnline || !shouldPollDriverOffers(ride)) return;
    return startOfferPoll(ride, (withRides) => {
      const { restoreOpenRide, syncOffers } = useDriverStore.getState();
      refreshLocation();
      if (withRides) void restoreOpenRide(); // not awaited, because offers last only seconds
      return syncOffers();
    });
  }, [isOnline, rideId, status, refreshLocation]);
}

/** Brings the home up to date each time it comes to the front. Then calls `onSynced`, even if it is covered by then. */
function useDashboardFocusSync({ refreshDriverProfile }: HomeRecord, onSynced: () => void): void {
  useFocusEffect(
    useCallback(() => {
      const isSameSession = captureApiAuthSession();

      const syncRides = async () => {
        const { restoreOpenRide, syncOffers } = useDriverStore.getState();
        await restoreOpenRide(); // repeats itself until the rides are known
        const hasReadOffers = useDriverStore.getState().isActiveRideRead; // `restoreOpenRide` reads them, too
        if (!hasReadOffers && isSameSession()) await syncOffers();
      };
      const sync = async () => {
        void refreshUnreadCounts();
        await Promise.all([refreshDriverProfile(), syncRides()]);
        if (isSameSession()) onSynced();
      };

      void sync();
    }, [refreshDriverProfile, onSynced]),
  );
}

const FOUND = 'Bạn có chuyến đang chạy. Về trang chủ để xem.';
/** The page of a ride that has just ended leads home by itself, so the notice waits. */
const NOTICE_AFTER_MS = 1_000;

/**
 * Opens a ride that the service has given to the driver, as soon as the home is in front. On another page, a notice tells
 * the driver of it.
 */
function useFoundRide(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const page = useNavigationState(({ routes, index }) => routes[index]);
  const rideId = useDriverStore(({ foundRideId }) => foundRideId);

  useEffect(() => {
    if (!rideId) return;
    const key = `${rideId}:FOUND`;
    const { activeRide, consumeFoundRide } = useDriverStore.getState();
    const isShown =
      page.name === 'DriverRideRequest' && (page.params as DriverRoutes['DriverRideRequest']).rideId === rideId;
    const isAtHome = page.name === 'DriverDashboard';
    if (isShown || isAtHome) {
      consumeFoundRide();
      useRideNoticeStore.getState().hide(key);
    }
    if (isShown || activeRide?.id !== rideId) return;
    if (isAtHome) {
      navigation.navigate('DriverRideRequest', { rideId });
      return;
    }
    const notice = { key, variant: 'info', message: FOUND, duration: 30_000 } as const;
    const timer = setTimeout(showRideNotice, NOTICE_AFTER_MS, notice);
    return () => clearTimeout(timer);
  }, [navigation, page, rideId]);
}

/** Opens an offer that comes during a ride, from any screen except the ride page, which shows it by itself. */
function useRelayOfferHandOff(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const offerRideId = useDriverStore((state) => state.pendingRelayOffer?.id);
  const activeRideId = useDriverStore((state) => state.activeRide?.id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new offer or ride opens the page
  useEffect(() => {
    const { routes, index } = navigation.getState();
    const page = routes[index].name === 'DriverRideRequest' ? null : presentRelayOffer();
    if (page) navigation.navigate('DriverRideRequest', page);
  }, [navigation, offerRideId, activeRideId]);
}
