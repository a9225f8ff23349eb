/*
 * Connects the shared delivery hub to the rider's routes. Unlike the driver's screen, it passes
 * `create`, which gives the hub a way to book, and no `openRun`.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { DeliveryHub } from './DeliveryHub';

export function RiderDeliveriesScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const open = useCallback((deliveryId: string) => navigation.navigate('RiderDelivery', { deliveryId }), [navigation]);
  return (
    <DeliveryHub
      open={open}
      create={() => navigation.navigate('RiderDeliveryBooking')}
      openCod={() => navigation.navigate('RiderCodCases')}
    />
  );
}
