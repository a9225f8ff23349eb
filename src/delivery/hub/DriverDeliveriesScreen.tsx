import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { DeliveryHub } from './DeliveryHub';

export function DriverDeliveriesScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const open = useCallback((deliveryId: string) => navigation.navigate('DriverDelivery', { deliveryId }), [navigation]);
  return (
    <DeliveryHub
      driver
      open={open}
      openRun={() => navigation.navigate('DriverDeliveryRun')}
      openCod={() => navigation.navigate('DriverCodCases')}
    />
  );
}
