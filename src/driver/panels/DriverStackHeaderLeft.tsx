import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  navigation: Pick<NativeStackNavigationProp<DriverRoutes>, 'canGoBack' | 'goBack' | 'navigate'>;
}

/** The back button of every driver page. If there is no page below, it leads home. */
export function DriverStackHeaderLeft({ navigation }: Props) {
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('DriverDashboard'));
  return <HeaderBackButton color={COLORS.onPrimary} onPress={leave} />;
}
