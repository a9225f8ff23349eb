import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { DriverRoutes } from '@/core/screen/routes';
import { RideNoticeHost } from '@/rides/display/RideNoticeHost';
import { AccountPage } from './AccountPage';

const Stack = createNativeStackNavigator<Pick<DriverRoutes, 'DriverDashboard'>>();

/** The screens of a signed-in driver. */
export function DriverStack() {
  return (
    <>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="DriverDashboard" component={AccountPage} />
      </Stack.Navigator>
      <RideNoticeHost />
    </>
  );
}
