import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { RiderTabRoutes } from '@/core/screen/routes';
import { AccountPage } from './AccountPage';

const Stack = createNativeStackNavigator<Pick<RiderTabRoutes, 'RiderHome'>>();

/** The screens of a signed-in rider. */
export function RiderStack() {
  return (
    <Stack.Navigator screenOptions={{ headerShown: false }}>
      <Stack.Screen name="RiderHome" component={AccountPage} />
    </Stack.Navigator>
  );
}
