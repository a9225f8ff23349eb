import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';
import { Pressable } from 'react-native';
import { BackChevronIcon } from '@/ui/headers/BackChevronIcon';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';
import { SCREEN_HEADER_BACK_STYLE } from '@/ui/theme/screenLayout';

/** For a page with a title and the way back. */
export const pageHeader =
  (title: string) =>
  ({ navigation }: { navigation: { goBack(): void } }): NativeStackNavigationOptions => ({
    ...PRIMARY_HEADER_APPEARANCE,
    title,
    headerShown: true,
    header: (props) => <StackScreenHeader {...props} />,
    headerLeft: ({ tintColor }) => (
      <Pressable role="button" aria-label="Quay lại" onPress={navigation.goBack} style={SCREEN_HEADER_BACK_STYLE}>
        <BackChevronIcon size={24} edgeAligned color={tintColor} />
      </Pressable>
    ),
  });
