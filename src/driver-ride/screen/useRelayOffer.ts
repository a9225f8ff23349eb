import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { presentRelayOffer } from '@/driver/dispatch/presentRelayOffer';
import { type OpenedRide, useOpenedRideState } from './openedRide';

/** An offer for the ride after this one opens over it: the driver comes back to everything as they left it. */
export function useRelayOffer(opened: OpenedRide): void {
  const isFocused = useIsFocused();
  const isRelay = useOpenedRideState(opened, ({ runningRideId }) => runningRideId !== null);
  const offerRideId = useDriverStore((state) => state.pendingRelayOffer?.id);
  const activeRideId = useDriverStore((state) => state.activeRide?.id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another offer, or another ride, opens anew
  useEffect(() => {
    const page = isFocused && !isRelay ? presentRelayOffer() : null;
    if (page) opened.navigation.push('DriverRideRequest', page);
  }, [opened, isFocused, isRelay, offerRideId, activeRideId]);
}
