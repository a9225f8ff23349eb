import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { isLocalApp } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverRoutes } from '@/core/screen/routes';
import { RideNoticeHost } from '@/rides/display/RideNoticeHost';
import { AccountPage } from '../interim/AccountPage';
import { pageHeader } from './pageHeader';

const Stack =
  createNativeStackNavigator<
    Pick<DriverRoutes, 'DriverDashboard' | 'DriverLegalDocuments' | 'DriverCreatePin' | 'TripMap'>
  >();

const LegalDocumentsScreen = lazyScreen(() =>
  import('@/account/screens').then((all) => all.AccountLegalDocumentsScreen),
);
const CreatePinScreen = lazyScreen(() => import('@/auth/screens').then((all) => all.DriverCreatePinScreen));
const TripMapScreen = lazyScreen(() => import('../interim/TripMapScreen').then((file) => file.TripMapScreen));

/** The screens of a signed-in driver. */
export function DriverStack() {
  return (
    <>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="DriverDashboard" component={AccountPage} />
        <Stack.Screen
          name="DriverLegalDocuments"
          component={LegalDocumentsScreen}
          options={pageHeader('Hợp đồng và chính sách')}
        />
        <Stack.Screen name="DriverCreatePin" component={CreatePinScreen} options={{ gestureEnabled: false }} />
        {isLocalApp() && <Stack.Screen name="TripMap" component={TripMapScreen} />}
      </Stack.Navigator>
      <RideNoticeHost />
    </>
  );
}
