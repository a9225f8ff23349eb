import { useNavigation } from '@react-navigation/native';
import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { DriverServicesScreen } from '@/driver/panels/DriverServicesScreen';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { AccountMatters } from './AccountMatters';

/** The sections of the driver's account. Only the services have a page of their own yet. */
export function DriverAccountPage({ route }: NativeStackScreenProps<DriverRoutes, 'DriverAccountSection'>) {
  return route.params?.section === 'services' ? <DriverServicesScreen /> : <AccountMatters rows={<OtherPages />} />;
}

/** What no menu leads to yet. */
function OtherPages() {
  const navigation = useNavigation();
  return (
    <AccountNavigationRow icon="chatbubbles-outline" title="Tin nhắn" onPress={() => navigation.navigate('ChatList')} />
  );
}
