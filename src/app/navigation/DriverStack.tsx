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
import { pageHeader, rewardWalletHeader } from './pageHeader';
import { account, auth, delivery, notifications, records, wallet } from './sharedFeatures';
import { SHARED_SCREENS } from './sharedScreens';
import { type StackScreens, screensOf } from './stackScreens';

const { Navigator } = createNativeStackNavigator<DriverRoutes>();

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

/** No animation while the splash still covers the screens. */
const noAnimationAtStart = () => ({ animation: isStartingUp() ? ('none' as const) : ('default' as const) });

const PARCEL_SCREENS = {
  DriverDeliveries: { component: delivery.DriverDeliveriesScreen, options: pageHeader('Giao hàng') },
  DriverDeliveryRun: { component: delivery.DeliveryRunScreen, options: pageHeader('Chuyến giao hàng') },
  DriverDelivery: {
    component: DriverDelivery,
    getId: ({ params }) => params.deliveryId,
    options: pageHeader('Đơn giao hàng'),
  },
  DriverCodCases: { component: delivery.DriverCodCasesScreen, options: pageHeader('Theo dõi COD') },
} satisfies Partial<StackScreens<DriverRoutes>>;

/** One screen for each route. The type check reports a route without one. */
const SCREENS: Omit<StackScreens<DriverRoutes>, keyof typeof PARCEL_SCREENS> = {
  DriverSelfieGate: { component: DriverSelfieGateScreen, reaches: 'edges', options: { title: 'Xác minh' } },
  DriverDashboard: { component: DashboardScreen, reaches: 'edges', options: noAnimationAtStart },
  DriverRideRequest: {
    component: driverRide.RideRequestScreen,
    reaches: 'edges',
    getId: ({ params }) => params.rideId,
    options: noAnimationAtStart,
  },
  DriverDestination: { component: driver.DriverDestinationScreen, options: pageHeader('Điểm đến mong muốn') },
  DriverFunctions: { component: driver.DriverFunctionsScreen, options: pageHeader('Chức năng') },
  DriverCustomers: { component: driver.CustomersScreen, reaches: 'bottom', options: pageHeader('Khách của tôi') },
  DriverOpenBoard: { component: driver.DriverOpenBoardScreen, options: pageHeader('Hàng chờ đặt trước') },
  DriverWallet: { component: DriverWallet, reaches: 'bottom', options: pageHeader('Ví của tôi') },
  DriverTopup: { component: wallet.DriverTopupScreen, reaches: 'bottom', options: pageHeader('Nạp tiền') },
  DriverEarnings: {
    component: wallet.DriverEarningsScreen,
    reaches: 'bottom',
    options: pageHeader('Thu nhập hôm nay'),
  },
  DriverReferralWallet: { component: wallet.ReferralWalletScreen, reaches: 'bottom', options: pageHeader('Ví thưởng') },
  DriverReferralWalletSection: {
    component: wallet.ReferralWalletScreen,
    reaches: 'bottom',
    options: rewardWalletHeader,
  },
  DriverReferralRewards: {
    component: wallet.ReferralRewardRatesScreen,
    reaches: 'bottom',
    options: pageHeader('Thưởng giới thiệu'),
  },
  DriverAccountSection: {
    component: driver.DriverAccountSectionScreen,
    getId: ({ params }) => accountSectionId(params),
    options: ({ route, navigation }) => pageHeader(accountSectionTitle(route.params))({ navigation }),
  },
  DriverProfileEdit: { component: dossier.DriverProfileEditScreen },
  DriverProfileEditHelp: { component: dossier.DriverProfileEditHelpScreen },
  DriverProfile: { component: DriverProfile, options: pageHeader('') },
  DriverLegalDocuments: {
    component: account.AccountLegalDocumentsScreen,
    options: pageHeader('Hợp đồng và chính sách'),
  },
  DriverGeneralSettings: { component: driver.DriverGeneralSettingsScreen, options: pageHeader('Cài đặt chung') },
  DriverCreatePin: { component: auth.DriverCreatePinScreen, reaches: 'edges', options: { gestureEnabled: false } },
  DriverTripDetails: { component: DriverTripDetails, getId: ({ params }) => params.rideId },
  DriverTransportContract: {
    component: records.RideTransportContractScreen,
    options: ({ route, navigation }) => pageHeader(route.params.title ?? 'Hợp đồng vận tải điện tử')({ navigation }),
  },
  DriverSupportCenter: { component: records.SupportCenterScreen, options: pageHeader('Hỗ trợ chuyến') },
  DriverSupportTicketDetails: {
    component: records.SupportTicketDetailsScreen,
    getId: ({ params }) => params.ticketId,
    options: pageHeader('Chi tiết hỗ trợ'),
  },
  DriverHistory: { component: records.DriverHistoryScreen, options: pageHeader('Hoạt động') },
  NotificationInbox: { component: notifications.NotificationInboxScreen, reaches: 'edges' },
  DriverNews: { component: notifications.NewsScreen },
  DriverNewsDetails: { component: notifications.NewsDetailsScreen, options: pageHeader('Tin tức') },
  ...SHARED_SCREENS,
};

/** The screens of a signed-in driver. Without a complete dossier they cannot go online, and need no selfie. */
export function DriverStack() {
  const isNew = useAuthStore(({ profile }) => profile?.driverOnboardingPending === true);
  return (
    <>
      <GuardedHosts>
        <IncomingOffers loadPage={driverRide.RideRequestScreen.preload} />
      </GuardedHosts>
      <Navigator
        initialRouteName={isNew ? 'DriverDashboard' : 'DriverSelfieGate'}
        screenOptions={{ headerShown: false }}
      >
        {screensOf(SCREENS)}
        {isDeliveryTestApp() && screensOf(PARCEL_SCREENS)}
      </Navigator>
      <GuardedHosts>
        <RideNoticeHost />
        {isDeliveryTestApp() && <DeliveryOfferHost />}
      </GuardedHosts>
    </>
  );
}
