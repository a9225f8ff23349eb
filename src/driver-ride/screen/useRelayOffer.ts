import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { presentRelayOffer } from '@/driver/dispatch/presentRelayOffer';
import { type OpenedRide, useOpenedRideState } from './openedRide';

/** Opens an offer for the next ride above this page, so that the driver finds the page unchanged afterwards. */
export function useRelayOffer(opened: OpenedRide): void {
  const isFocused = useIsFocused();
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const offerRideId = useDriverStore((state) => state.pendingRelayOffer?.id);
  const activeRideId = useDriverStore((state) => state.activeRide?.id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new offer or ride opens the page
  useEffect(() => {
    const page = isFocused && !isRelay ? presentRelayOffer() : null;
    if (page) opened.navigation.push('DriverRideRequest', page);
  }, [opened, isFocused, isRelay, offerRideId, activeRideId]);
}
