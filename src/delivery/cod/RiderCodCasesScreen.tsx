import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { RiderRoutes } from '@/core/screen/routes';
import { CodCases } from './CodCases';

export function RiderCodCasesScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return <CodCases open={(deliveryId) => navigation.navigate('RiderDelivery', { deliveryId })} />;
}
