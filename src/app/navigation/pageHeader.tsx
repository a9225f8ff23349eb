import type { RouteProp } from '@react-navigation/native';
import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import type { ComponentProps } from 'react';
import { isDriverApp } from '@/core/config/appVariant';
import type { RiderRoutes } from '@/core/screen/routes';
import { DriverStackHeaderLeft } from '@/driver/panels/DriverStackHeaderLeft';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';

type RiderNavigation = Parameters<typeof goRiderHome>[0];
type PageNavigation = RiderNavigation & ComponentProps<typeof DriverStackHeaderLeft>['navigation'];

/** The header of a page with a title and a back button. */
export const pageHeader =
  (title: string) =>
  ({ navigation }: { navigation: PageNavigation }): NativeStackNavigationOptions => ({
    ...PRIMARY_HEADER_APPEARANCE,
    title,
    headerShown: true,
    header: (props) => <StackScreenHeader {...props} />,
    headerLeft: () => <BackButton navigation={navigation} />,
  });

type RewardWallet = RouteProp<RiderRoutes, 'RiderReferralWalletSection'>;

/** The header for the sections of the reward wallet. */
export function rewardWalletHeader({
  route,
  navigation,
}: {
  route: Pick<RewardWallet, 'params'>;
  navigation: PageNavigation;
}) {
  const section = route.params?.section;
  const title = section === 'withdraw' ? 'Rút tiền' : section ? 'Lịch sử ví thưởng' : 'Ví thưởng';
  return pageHeader(title)({ navigation });
}

/** If there is no page to go back to, the button leads to the home. */
function BackButton({ navigation }: { navigation: PageNavigation }) {
  if (isDriverApp()) return <DriverStackHeaderLeft navigation={navigation} />;
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : goRiderHome(navigation));
  return <HeaderBackButton color={PRIMARY_HEADER_APPEARANCE.headerTintColor} onPress={leave} />;
}
