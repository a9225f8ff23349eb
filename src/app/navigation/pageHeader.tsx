import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import { isRiderApp } from '@/core/config/appVariant';
import { goRiderHome } from '@/rides/record/riderRoutes';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';

type PageNavigation = Parameters<typeof goRiderHome>[0] & { goBack(): void };

/** For a page with a title and the way back. */
export const pageHeader =
  (title: string) =>
  ({ navigation }: { navigation: PageNavigation }): NativeStackNavigationOptions => ({
    ...PRIMARY_HEADER_APPEARANCE,
    title,
    headerShown: true,
    header: (props) => <StackScreenHeader {...props} />,
    headerLeft: ({ tintColor }) => <HeaderBackButton color={tintColor} onPress={() => goBack(navigation)} />,
  });

/** A rider's page that stands alone leads home, not out of the app. */
function goBack(navigation: PageNavigation) {
  if (isRiderApp() && !navigation.canGoBack()) goRiderHome(navigation);
  else navigation.goBack();
}
