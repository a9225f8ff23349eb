import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  navigation: Pick<NativeStackNavigationProp<DriverRoutes>, 'canGoBack' | 'goBack' | 'navigate'>;
}

/** The way back on every driver page. From a page that stands alone it leads home. */
export function DriverStackHeaderLeft({ navigation }: Props) {
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('DriverDashboard'));
  return <HeaderBackButton color={COLORS.onPrimary} onPress={leave} />;
}
