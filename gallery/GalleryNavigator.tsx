import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ComponentType } from 'react';
import { Pressable } from 'react-native';
import { BackChevronIcon } from '@/ui/headers/BackChevronIcon';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';
import { adaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { SCREEN_HEADER_BACK_STYLE } from '@/ui/theme/screenLayout';
import { COLORS } from '@/ui/theme/tokens';

const Stack = createNativeStackNavigator();

/** One screen below the header of the apps' stacks. */
export function GalleryNavigator({ title, screen }: { title: string; screen: ComponentType }) {
  return (
    <NavigationContainer>
      <Stack.Navigator
        screenOptions={{
          ...PRIMARY_HEADER_APPEARANCE,
          header: (props) => <StackScreenHeader {...props} />,
          headerLeft: ({ tintColor }) => (
            <Pressable role="button" aria-label="Quay lại" style={SCREEN_HEADER_BACK_STYLE}>
              <BackChevronIcon size={24} edgeAligned color={tintColor} />
            </Pressable>
          ),
          contentStyle: { backgroundColor: COLORS.pageBackground },
        }}
      >
        <Stack.Screen name="page" component={adaptiveScreen(screen)} options={{ title }} />
      </Stack.Navigator>
    </NavigationContainer>
  );
}
