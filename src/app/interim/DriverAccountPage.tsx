import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { DriverServicesScreen } from '@/driver/panels/DriverServicesScreen';
import { AccountMatters } from './AccountMatters';

/** The sections of the driver's account. Only the services have a page of their own yet. */
export function DriverAccountPage({ route }: NativeStackScreenProps<DriverRoutes, 'DriverAccountSection'>) {
  return route.params?.section === 'services' ? <DriverServicesScreen /> : <AccountMatters />;
}
