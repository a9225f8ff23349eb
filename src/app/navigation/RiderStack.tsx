import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { isLocalApp } from '@/core/config/appVariant';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes, RiderTabRoutes } from '@/core/screen/routes';
import { RideNoticeHost } from '@/rides/display/RideNoticeHost';
import { useRideStore } from '@/rides/store/rideStore';
import { useRideStatusRecovery } from '@/rides/store/useRideStatusRecovery';
import { AccountPage } from '../interim/AccountPage';
import { pageHeader } from './pageHeader';

const Stack = createNativeStackNavigator<
  Pick<RiderTabRoutes, 'RiderHome'> &
    Pick<RiderRoutes, 'RiderLegalDocuments' | 'RiderCreatePin' | 'RiderLocationPicker' | 'RiderBooking'>
>();

const LegalDocumentsScreen = lazyScreen(() =>
  import('@/account/screens').then((all) => all.AccountLegalDocumentsScreen),
);
const LocationPickerScreen = lazyScreen(() =>
  import('@/maps/picker/LocationPickerScreen').then((file) => file.LocationPickerScreen),
);
const TrialBookingScreen = lazyScreen(() =>
  import('../interim/TrialBookingScreen').then((file) => file.TrialBookingScreen),
);

const CreatePinScreen = lazyScreen(() => import('@/auth/screens').then((all) => all.RiderCreatePinScreen));

/** The screens of a signed-in rider. */
export function RiderStack() {
  return (
    <>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name="RiderHome" component={AccountPage} />
        <Stack.Screen
          name="RiderLegalDocuments"
          component={LegalDocumentsScreen}
          options={pageHeader('Hợp đồng và chính sách')}
        />
        <Stack.Screen name="RiderCreatePin" component={CreatePinScreen} />
        <Stack.Screen name="RiderLocationPicker" component={LocationPickerScreen} options={{ title: 'Chọn vị trí' }} />
        {isLocalApp() && <Stack.Screen name="RiderBooking" component={TrialBookingScreen} />}
      </Stack.Navigator>
      <LiveRide />
      <RideNoticeHost />
    </>
  );
}

/** Keeps the rider's ride current while somebody is signed in. Draws nothing, so that no screen follows its changes. */
function LiveRide() {
  const { subscribeRealtime, unsubscribeRealtime, restoreOpenRide, refreshActive } = useRideStore.getState();
  const rideId = useRideStore((state) => state.activeRide?.id);
  const status = useRideStore((state) => state.activeRide?.status);
  useRideStatusRecovery(rideId, status, true, refreshActive);

  useEffect(() => {
    subscribeRealtime();
    void restoreOpenRide();
    return unsubscribeRealtime;
  }, [subscribeRealtime, unsubscribeRealtime, restoreOpenRide]);
  return null;
}
