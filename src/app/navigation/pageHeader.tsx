import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';

/** For a page with a title and the way back. */
export const pageHeader =
  (title: string) =>
  ({ navigation }: { navigation: { goBack(): void } }): NativeStackNavigationOptions => ({
    ...PRIMARY_HEADER_APPEARANCE,
    title,
    headerShown: true,
    header: (props) => <StackScreenHeader {...props} />,
    headerLeft: ({ tintColor }) => <HeaderBackButton color={tintColor} onPress={navigation.goBack} />,
  });
