import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverStore } from '../dispatch/driverStore';
import { offerSecondsLeft } from '../dispatch/offerTiming';

/** Opens an offer that comes during a ride, from whichever screen. The ride screen shows it by itself. */
export function useRelayOfferHandOff(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const offerRideId = useDriverStore((state) => state.pendingRelayOffer?.id);
  const activeRideId = useDriverStore((state) => state.activeRide?.id);

  useEffect(() => {
    const { pendingRelayOffer: offer, markOfferPresented } = useDriverStore.getState();
    const { routes, index } = navigation.getState();
    if (!offer || offer.id !== offerRideId || !activeRideId || offerSecondsLeft(offer) === 0) return;
    if (routes[index].name === 'DriverRideRequest') return;

    markOfferPresented(offer.id);
    const { id: rideId, offerId, offerExpiresAt } = offer;
    navigation.navigate('DriverRideRequest', { rideId, offerId, offerExpiresAt, mode: 'relay', activeRideId });
  }, [navigation, offerRideId, activeRideId]);
}
