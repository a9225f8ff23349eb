import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverStore } from '../dispatch/driverStore';
import { presentRelayOffer } from '../dispatch/presentRelayOffer';

/** Opens an offer that comes during a ride, from whichever screen. The ride screen shows it by itself. */
export function useRelayOfferHandOff(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const offerRideId = useDriverStore((state) => state.pendingRelayOffer?.id);
  const activeRideId = useDriverStore((state) => state.activeRide?.id);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another offer, or another ride, opens anew
  useEffect(() => {
    const { routes, index } = navigation.getState();
    const page = routes[index].name === 'DriverRideRequest' ? null : presentRelayOffer();
    if (page) navigation.navigate('DriverRideRequest', page);
  }, [navigation, offerRideId, activeRideId]);
}
