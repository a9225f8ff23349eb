import { type NavigationProp, useNavigation } from '@react-navigation/native';
import type { DriverRoutes } from '@/core/screen/routes';
import { CodCases } from './CodCases';

export function DriverCodCasesScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  return <CodCases open={(deliveryId) => navigation.navigate('DriverDelivery', { deliveryId })} />;
}
