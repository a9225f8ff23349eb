import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { afterStartup, isStartingUp } from '@/core/popups/queuedAlert';
import { lazyScreen, lazyScreens } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { afterInteractions } from '@/platform/interactions';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { LiveRide } from '../hosts/LiveRide';
import { pageHeader, rewardWalletHeader } from './pageHeader';
import { RiderTabs } from './RiderTabs';
import { account, auth, delivery, notifications, records, wallet } from './sharedFeatures';
import { SHARED_SCREENS } from './sharedScreens';
import { type StackScreens, screensOf } from './stackScreens';

const { Navigator } = createNativeStackNavigator<RiderRoutes>();

const maps = lazyScreens(() => import('@/maps/screens'));
const rider = lazyScreens(() => import('@/rider/screens'));
const RideNoticeHost = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/rides/display/RideNoticeHost')).RideNoticeHost;
});

/** Loads the booking screen while the rider is choosing their places. */
const beforeBooking = { focus: () => afterInteractions(() => void rider.BookingScreen.preload()) };

const PARCEL_SCREENS = {
  RiderDeliveries: { component: delivery.RiderDeliveriesScreen, options: pageHeader('Giao hàng') },
  RiderDeliveryBooking: { component: delivery.DeliveryBookingScreen, options: pageHeader('Đặt giao hàng') },
  RiderDelivery: {
    component: delivery.DeliveryDetailsScreen,
    getId: ({ params }) => params.deliveryId,
    options: pageHeader('Đơn giao hàng'),
  },
  RiderCodCases: { component: delivery.RiderCodCasesScreen, options: pageHeader('Theo dõi COD') },
} satisfies Partial<StackScreens<RiderRoutes>>;

/** One screen for each route. The type check reports a route without one. */
const SCREENS: Omit<StackScreens<RiderRoutes>, keyof typeof PARCEL_SCREENS> = {
  RiderTabs: { component: RiderTabs, reaches: 'edges' },
  RiderBooking: {
    component: rider.BookingScreen,
    reaches: 'edges',
    options: () => ({ animation: isStartingUp() ? 'none' : 'default' }),
  },
  RiderLegalDocuments: {
    component: account.AccountLegalDocumentsScreen,
    options: pageHeader('Hợp đồng và chính sách'),
  },
  RiderPersonalInfo: { component: account.RiderPersonalInfoScreen, options: pageHeader('Thông tin cá nhân') },
  RiderSettings: { component: account.RiderSettingsScreen, options: pageHeader('Cài đặt') },
  RiderGeneralSettings: { component: account.RiderGeneralSettingsScreen, options: pageHeader('Cài đặt chung') },
  RiderContactEdit: { component: account.RiderContactEditScreen },
  RiderRegistration: { component: rider.RiderDocumentsUpdateScreen },
  RiderDocumentsUpdate: { component: rider.RiderDocumentsUpdateScreen },
  RiderIdentityProfile: { component: rider.RiderDocumentsUpdateScreen },
  RiderTaxProfile: { component: rider.RiderDocumentsUpdateScreen },
  RiderBankProfile: { component: rider.RiderDocumentsUpdateScreen },
  RiderBankHelp: { component: rider.RiderBankHelpScreen },
  RiderCreatePin: { component: auth.RiderCreatePinScreen, reaches: 'edges' },
  RiderLocationPicker: {
    component: maps.LocationPickerScreen,
    reaches: 'edges',
    // The animation goes back, because the replaced screen is left for good.
    options: { title: 'Chọn vị trí', animationTypeForReplace: 'pop' },
    listeners: beforeBooking,
  },
  RiderTripDetails: { component: records.TripDetailsScreen, getId: ({ params }) => params.rideId },
  RiderTransportContract: {
    component: records.RideTransportContractScreen,
    options: ({ route, navigation }) => pageHeader(route.params.title ?? 'Hợp đồng vận tải điện tử')({ navigation }),
  },
  RiderSupportCenter: { component: records.SupportCenterScreen, options: pageHeader('Hỗ trợ chuyến') },
  RiderSupportTicketDetails: {
    component: records.SupportTicketDetailsScreen,
    getId: ({ params }) => params.ticketId,
    options: pageHeader('Chi tiết hỗ trợ'),
  },
  RiderNews: { component: notifications.NewsScreen },
  RiderNewsDetails: { component: notifications.NewsDetailsScreen, options: pageHeader('Chi tiết tin tức') },
  RiderNotificationDetails: {
    component: notifications.NotificationDetailsScreen,
    options: pageHeader('Chi tiết thông báo'),
  },
  RiderVouchers: { component: rider.VoucherListScreen, options: pageHeader('Mã khuyến mãi') },
  RiderVoucherDetails: { component: rider.VoucherDetailsScreen, options: pageHeader('Điều kiện khuyến mãi') },
  RiderWallet: { component: wallet.WalletScreen, options: pageHeader('Ví voucher') },
  RiderReferralWallet: { component: wallet.ReferralWalletScreen, options: pageHeader('Ví thưởng') },
  RiderReferralWalletSection: { component: wallet.ReferralWalletScreen, options: rewardWalletHeader },
  RiderReferralRewards: { component: wallet.ReferralRewardRatesScreen, options: pageHeader('Thưởng giới thiệu') },
  RiderFarePreview: { component: rider.FarePreviewScreen, options: pageHeader('Thử tính giá') },
  RiderArrivalPayment: { component: rider.RiderArrivalPaymentScreen },
  ...SHARED_SCREENS,
};

/** The screens of a signed-in rider. */
export function RiderStack() {
  return (
    <>
      <Navigator screenOptions={{ headerShown: false }}>
        {screensOf(SCREENS)}
        {isDeliveryTestApp() && screensOf(PARCEL_SCREENS)}
      </Navigator>
      <GuardedHosts>
        <LiveRide />
        <RideNoticeHost />
      </GuardedHosts>
    </>
  );
}
