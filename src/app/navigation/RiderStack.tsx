import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { afterStartup, isStartingUp } from '@/core/popups/queuedAlert';
import { lazyScreen, lazyScreens } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { afterInteractions } from '@/platform/interactions';
import { GuardedHosts } from '@/ui/controls/ErrorBoundary';
import { guardedScreen } from '@/ui/controls/guardedScreen';
import { LiveRide } from '../hosts/LiveRide';
import { pageHeader, rewardWalletHeader } from './pageHeader';
import { RiderTabs } from './RiderTabs';
import { account, auth, delivery, notifications, records, wallet } from './sharedFeatures';
import { SHARED_SCREENS } from './sharedScreens';

const { Navigator, Screen } = createNativeStackNavigator<RiderRoutes>();

const maps = lazyScreens(() => import('@/maps/screens'));
const rider = lazyScreens(() => import('@/rider/screens'));
const RideNoticeHost = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/rides/display/RideNoticeHost')).RideNoticeHost;
});

/** The booking screen is loaded while the rider chooses their places. */
const beforeBooking = { focus: () => afterInteractions(() => void rider.BookingScreen.preload()) };

/** The screens of a signed-in rider. */
export function RiderStack() {
  return (
    <>
      <Navigator screenLayout={guardedScreen} screenOptions={{ headerShown: false }}>
        <Screen name="RiderTabs" component={RiderTabs} />
        <Screen
          name="RiderBooking"
          component={rider.BookingScreen}
          options={() => ({ animation: isStartingUp() ? 'none' : 'default' })}
        />
        <Screen
          name="RiderLegalDocuments"
          component={account.AccountLegalDocumentsScreen}
          options={pageHeader('Hợp đồng và chính sách')}
        />
        <Screen
          name="RiderPersonalInfo"
          component={account.RiderPersonalInfoScreen}
          options={pageHeader('Thông tin cá nhân')}
        />
        <Screen name="RiderSettings" component={account.RiderSettingsScreen} options={pageHeader('Cài đặt')} />
        <Screen
          name="RiderGeneralSettings"
          component={account.RiderGeneralSettingsScreen}
          options={pageHeader('Cài đặt chung')}
        />
        <Screen name="RiderContactEdit" component={account.RiderContactEditScreen} />
        <Screen name="RiderRegistration" component={rider.RiderDocumentsUpdateScreen} />
        <Screen name="RiderDocumentsUpdate" component={rider.RiderDocumentsUpdateScreen} />
        <Screen name="RiderIdentityProfile" component={rider.RiderDocumentsUpdateScreen} />
        <Screen name="RiderTaxProfile" component={rider.RiderDocumentsUpdateScreen} />
        <Screen name="RiderBankProfile" component={rider.RiderDocumentsUpdateScreen} />
        <Screen name="RiderBankHelp" component={rider.RiderBankHelpScreen} />
        <Screen name="RiderCreatePin" component={auth.RiderCreatePinScreen} />
        <Screen
          name="RiderLocationPicker"
          component={maps.LocationPickerScreen}
          options={{ title: 'Chọn vị trí', animationTypeForReplace: 'pop' }} // what it replaces is left behind
          listeners={beforeBooking}
        />
        {SHARED_SCREENS}
        <Screen name="RiderTripDetails" component={records.TripDetailsScreen} getId={({ params }) => params.rideId} />
        <Screen
          name="RiderTransportContract"
          component={records.RideTransportContractScreen}
          options={({ route, navigation }) =>
            pageHeader(route.params.title ?? 'Hợp đồng vận tải điện tử')({ navigation })
          }
        />
        <Screen
          name="RiderSupportCenter"
          component={records.SupportCenterScreen}
          options={pageHeader('Hỗ trợ chuyến')}
        />
        <Screen
          name="RiderSupportTicketDetails"
          component={records.SupportTicketDetailsScreen}
          getId={({ params }) => params.ticketId}
          options={pageHeader('Chi tiết hỗ trợ')}
        />
        <Screen name="RiderNews" component={notifications.NewsScreen} />
        <Screen
          name="RiderNewsDetails"
          component={notifications.NewsDetailsScreen}
          options={pageHeader('Chi tiết tin tức')}
        />
        <Screen
          name="RiderNotificationDetails"
          component={notifications.NotificationDetailsScreen}
          options={pageHeader('Chi tiết thông báo')}
        />
        <Screen name="RiderVouchers" component={rider.VoucherListScreen} options={pageHeader('Mã khuyến mãi')} />
        <Screen
          name="RiderVoucherDetails"
          component={rider.VoucherDetailsScreen}
          options={pageHeader('Điều kiện khuyến mãi')}
        />
        <Screen name="RiderWallet" component={wallet.WalletScreen} options={pageHeader('Ví voucher')} />
        <Screen name="RiderReferralWallet" component={wallet.ReferralWalletScreen} options={pageHeader('Ví thưởng')} />
        <Screen
          name="RiderReferralWalletSection"
          component={wallet.ReferralWalletScreen}
          options={rewardWalletHeader}
        />
        <Screen
          name="RiderReferralRewards"
          component={wallet.ReferralRewardRatesScreen}
          options={pageHeader('Thưởng giới thiệu')}
        />
        <Screen name="RiderFarePreview" component={rider.FarePreviewScreen} options={pageHeader('Thử tính giá')} />
        <Screen name="RiderArrivalPayment" component={rider.RiderArrivalPaymentScreen} />
        {isDeliveryTestApp() && PARCEL_SCREENS}
      </Navigator>
      <GuardedHosts>
        <LiveRide />
        <RideNoticeHost />
      </GuardedHosts>
    </>
  );
}

const PARCEL_SCREENS = (
  <>
    <Screen name="RiderDeliveries" component={delivery.RiderDeliveriesScreen} options={pageHeader('Giao hàng')} />
    <Screen
      name="RiderDeliveryBooking"
      component={delivery.DeliveryBookingScreen}
      options={pageHeader('Đặt giao hàng')}
    />
    <Screen
      name="RiderDelivery"
      component={delivery.DeliveryDetailsScreen}
      getId={({ params }) => params.deliveryId}
      options={pageHeader('Đơn giao hàng')}
    />
    <Screen name="RiderCodCases" component={delivery.RiderCodCasesScreen} options={pageHeader('Theo dõi COD')} />
  </>
);
