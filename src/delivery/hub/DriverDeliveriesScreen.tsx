import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { DeliveryHub } from './DeliveryHub';

export function DriverDeliveriesScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  return (
    <DeliveryHub
      driver
      open={(deliveryId) => navigation.navigate('DriverDelivery', { deliveryId })}
      openRun={() => navigation.navigate('DriverDeliveryRun')}
      openCod={() => navigation.navigate('DriverCodCases')}
    />
  );
}
