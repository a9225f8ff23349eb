import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { RiderRoutes } from '@/core/screen/routes';
import { DeliveryHub } from './DeliveryHub';

export function RiderDeliveriesScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return (
    <DeliveryHub
      open={(deliveryId) => navigation.navigate('RiderDelivery', { deliveryId })}
      create={() => navigation.navigate('RiderDeliveryBooking')}
      openCod={() => navigation.navigate('RiderCodCases')}
    />
  );
}
