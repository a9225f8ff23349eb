import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { afterStartup, isStartingUp } from '@/core/popups/queuedAlert';
import { lazyScreen, lazyScreens } from '@/core/screen/lazyScreen';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { accountSectionId, accountSectionTitle } from '@/driver/account/accountSectionTitle';
import { DashboardScreen } from '@/driver/dashboard/DashboardScreen';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { useDriverLocationSync } from '@/driver/position/useDriverLocationSync';
import { DriverSelfieGateScreen } from '@/driver/selfie/DriverSelfieGateScreen';
import { RideNoticeHost } from '@/rides/display/RideNoticeHost';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { guardedScreen } from '@/ui/controls/guardedScreen';
import { pageHeader, rewardWalletHeader } from './pageHeader';
import { account, auth, delivery, notifications, records, wallet } from './sharedFeatures';
import { SHARED_SCREENS } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<DriverRoutes>();

const driverRide = lazyScreens(() => import('@/driver-ride/screens'));
const IncomingOffers = lazyScreen(async () => {
  await afterStartup();
  return (await import('../hosts/IncomingOffers')).IncomingOffers;
});
const driver = lazyScreens(() => import('@/driver/screens'));
const dossier = lazyScreens(() => import('@/dossier/screens'));
const DeliveryOfferHost = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/delivery/store/DeliveryOfferHost')).DeliveryOfferHost;
});

const DriverWallet = () => <wallet.WalletScreen ReceivingAccount={dossier.DriverReceivingAccount} />;

function DriverTripDetails() {
  const activeRide = useDriverStore((state) => state.activeRide);
  return <records.TripDetailsScreen driverRide={activeRide} />;
}

const DriverDelivery = () => <delivery.DeliveryDetailsScreen useLocationSync={useDriverLocationSync} />;

const DriverProfile = () => <driver.DriverAccountRedirect />;

/** Below the splash nothing slides in. */
const stillAtStart = () => ({ animation: isStartingUp() ? ('none' as const) : ('default' as const) });

/** The screens of a signed-in driver. Whoever has not completed their dossier cannot go online, and takes no selfie. */
export function DriverStack() {
  const isNew = useAuthStore(({ profile }) => profile?.driverOnboardingPending === true);
  return (
    <>
      <GuardedHosts>
        <IncomingOffers loadPage={driverRide.RideRequestScreen.preload} />
      </GuardedHosts>
      <Navigator
        initialRouteName={isNew ? 'DriverDashboard' : 'DriverSelfieGate'}
        screenLayout={guardedScreen}
        screenOptions={{ headerShown: false }}
      >
        <Screen name="DriverSelfieGate" component={DriverSelfieGateScreen} options={{ title: 'Xác minh' }} />
        <Screen name="DriverDashboard" component={DashboardScreen} options={stillAtStart} />
        <Screen
          name="DriverRideRequest"
          component={driverRide.RideRequestScreen}
          getId={({ params }) => params.rideId}
          options={stillAtStart}
        />
        <Screen
          name="DriverDestination"
          component={driver.DriverDestinationScreen}
          options={pageHeader('Điểm đến mong muốn')}
        />
        <Screen name="DriverFunctions" component={driver.DriverFunctionsScreen} options={pageHeader('Chức năng')} />
        <Screen name="DriverCustomers" component={driver.CustomersScreen} options={pageHeader('Khách của tôi')} />
        <Screen
          name="DriverOpenBoard"
          component={driver.DriverOpenBoardScreen}
          options={pageHeader('Hàng chờ đặt trước')}
        />
        <Screen name="DriverWallet" component={DriverWallet} options={pageHeader('Ví của tôi')} />
        <Screen name="DriverTopup" component={wallet.DriverTopupScreen} options={pageHeader('Nạp tiền')} />
        <Screen
          name="DriverEarnings"
          component={wallet.DriverEarningsScreen}
          options={pageHeader('Thu nhập hôm nay')}
        />
        <Screen name="DriverReferralWallet" component={wallet.ReferralWalletScreen} options={pageHeader('Ví thưởng')} />
        <Screen
          name="DriverReferralWalletSection"
          component={wallet.ReferralWalletScreen}
          options={rewardWalletHeader}
        />
        <Screen
          name="DriverReferralRewards"
          component={wallet.ReferralRewardRatesScreen}
          options={pageHeader('Thưởng giới thiệu')}
        />
        <Screen
          name="DriverAccountSection"
          component={driver.DriverAccountSectionScreen}
          getId={({ params }) => accountSectionId(params)}
          options={({ route, navigation }) => pageHeader(accountSectionTitle(route.params))({ navigation })}
        />
        <Screen name="DriverProfileEdit" component={dossier.DriverProfileEditScreen} />
        <Screen name="DriverProfileEditHelp" component={dossier.DriverProfileEditHelpScreen} />
        <Screen name="DriverProfile" component={DriverProfile} options={pageHeader('')} />
        <Screen
          name="DriverLegalDocuments"
          component={account.AccountLegalDocumentsScreen}
          options={pageHeader('Hợp đồng và chính sách')}
        />
        <Screen
          name="DriverGeneralSettings"
          component={driver.DriverGeneralSettingsScreen}
          options={pageHeader('Cài đặt chung')}
        />
        <Screen name="DriverCreatePin" component={auth.DriverCreatePinScreen} options={{ gestureEnabled: false }} />
        {SHARED_SCREENS}
        <Screen name="DriverTripDetails" component={DriverTripDetails} getId={({ params }) => params.rideId} />
        <Screen
          name="DriverTransportContract"
          component={records.RideTransportContractScreen}
          options={({ route, navigation }) =>
            pageHeader(route.params.title ?? 'Hợp đồng vận tải điện tử')({ navigation })
          }
        />
        <Screen
          name="DriverSupportCenter"
          component={records.SupportCenterScreen}
          options={pageHeader('Hỗ trợ chuyến')}
        />
        <Screen
          name="DriverSupportTicketDetails"
          component={records.SupportTicketDetailsScreen}
          getId={({ params }) => params.ticketId}
          options={pageHeader('Chi tiết hỗ trợ')}
        />
        <Screen name="DriverHistory" component={records.DriverHistoryScreen} options={pageHeader('Hoạt động')} />
        <Screen name="NotificationInbox" component={notifications.NotificationInboxScreen} />
        <Screen name="DriverNews" component={notifications.NewsScreen} />
        <Screen name="DriverNewsDetails" component={notifications.NewsDetailsScreen} options={pageHeader('Tin tức')} />
        {isDeliveryTestApp() && PARCEL_SCREENS}
      </Navigator>
      <GuardedHosts>
        <RideNoticeHost />
        {isDeliveryTestApp() && <DeliveryOfferHost />}
      </GuardedHosts>
    </>
  );
}

const PARCEL_SCREENS = (
  <>
    <Screen name="DriverDeliveries" component={delivery.DriverDeliveriesScreen} options={pageHeader('Giao hàng')} />
    <Screen name="DriverDeliveryRun" component={delivery.DeliveryRunScreen} options={pageHeader('Chuyến giao hàng')} />
    <Screen
      name="DriverDelivery"
      component={DriverDelivery}
      getId={({ params }) => params.deliveryId}
      options={pageHeader('Đơn giao hàng')}
    />
    <Screen name="DriverCodCases" component={delivery.DriverCodCasesScreen} options={pageHeader('Theo dõi COD')} />
  </>
);
