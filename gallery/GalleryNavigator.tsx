import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ComponentType } from 'react';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PRIMARY_HEADER_APPEARANCE } from '@/ui/headers/headerAppearance';
import { StackScreenHeader } from '@/ui/headers/StackScreenHeader';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { COLORS } from '@/ui/theme/tokens';

const Stack = createNativeStackNavigator();

/** Shows one screen with the header that the apps use. */
export function GalleryNavigator({ title, screen }: { title: string; screen: ComponentType }) {
  return (
    <NavigationContainer>
      <Stack.Navigator
        screenLayout={({ children }) => <AdaptiveScreen>{children}</AdaptiveScreen>}
        screenOptions={{
          ...PRIMARY_HEADER_APPEARANCE,
          header: (props) => <StackScreenHeader {...props} />,
          headerLeft: ({ tintColor }) => <HeaderBackButton color={tintColor} />,
          contentStyle: { backgroundColor: COLORS.pageBackground },
        }}
      >
        <Stack.Screen name="page" component={screen} options={{ title }} />
      </Stack.Navigator>
    </NavigationContainer>
  );
}
