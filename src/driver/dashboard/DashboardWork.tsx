import { useEffect } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import type { DispatchState } from '../dispatch/dispatchState';
import { useDriverStore } from '../dispatch/driverStore';
import { shouldPollDriverOffers } from '../dispatch/offerPollRules';
import { useDriverDailyLocation } from '../position/useDriverDailyLocation';
import type { Home } from './home';
import { startOfferPoll } from './offerPoll';
import { useDashboardFocusSync } from './useDashboardFocusSync';
import type { HomePosition } from './useDashboardPosition';
import { useFoundRide } from './useFoundRide';
import { useMissingPosition } from './useMissingPosition';
import { useRelayOfferHandOff } from './useRelayOfferHandOff';

/** Keeps the home, the offers and the rides up to date. Draws nothing. */
export function DashboardWork({
  record,
  gates,
  position,
  onSynced,
}: Pick<Home, 'record' | 'gates' | 'position' | 'onSynced'>) {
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

/** Whoever has a ride, now or reserved, hears of it, also when they want no further ones. */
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

/** Goes on while other screens lie above the home. */
function useOfferPoll(isOnline: boolean, { refreshLocation }: HomePosition): void {
  const rideId = useDriverStore((state) => state.activeRide?.id);
  const status = useDriverStore((state) => state.activeRide?.status);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another ride is asked for at once
  useEffect(() => {
    const ride = status ? { status } : null;
    if (!isOnline || !shouldPollDriverOffers(ride)) return;
    return startOfferPoll(ride, (withRides) => {
      const { restoreOpenRide, syncOffers } = useDriverStore.getState();
      refreshLocation();
      if (withRides) void restoreOpenRide(); // an offer does not wait for the list of all rides
      return syncOffers();
    });
  }, [isOnline, rideId, status, refreshLocation]);
}
