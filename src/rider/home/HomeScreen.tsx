import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { accessEntryReady } from '@/core/diagnostics/accessDiagnostics';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { useUnreadCount } from '@/notifications/unreadCounts';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { HomeServices } from './HomeServices';
import { HomeStartup } from './HomeStartup';

const HomeRideCard = lazyScreen(async () => (await import('./HomeRideCard')).HomeRideCard);
const QrReferralModal = lazyScreen(async () => (await import('@/wallet/invite/QrReferralModal')).QrReferralModal);
const RiderHomeNewsSection = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/notifications/news/RiderHomeNewsSection')).RiderHomeNewsSection;
});

/** The rider's home: their ride, the buttons for a new booking, the news. */
export function HomeScreen() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const content = useRiderTabScrollReset();
  const [isQrOpen, setQrOpen] = useState<boolean>(); // undefined until the first press, which loads the dialog
  useEffect(() => accessEntryReady('rider'), []);

  return (
    <HomeStartup>
      <HomeHeader onQrPress={() => setQrOpen(true)} />
      <AdaptiveScreen bottomInset={false}>
        <ScrollView
          ref={content}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          contentContainerStyle={styles.content}
        >
          <OpenRide />
          <HomeServices isCovered={isQrOpen} />
          <RiderHomeNewsSection onOpenArticle={(article) => navigation.navigate('RiderNewsDetails', { article })} />
        </ScrollView>
      </AdaptiveScreen>
      {isQrOpen !== undefined && <QrReferralModal visible={isQrOpen} onClose={() => setQrOpen(false)} />}
    </HomeStartup>
  );
}

function HomeHeader({ onQrPress }: { onQrPress: () => void }) {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const unread = useUnreadCount('notifications');
  const openInbox = () =>
    navigation.navigate('RiderTabs', { screen: 'NotificationInbox', params: { tab: 'notifications' } });
  return <RiderTabHeader unread={unread} onNotifications={openInbox} onQrPress={onQrPress} />;
}

function OpenRide() {
  const ride = useRideStore((state) => state.activeRide);
  return ride && isOpenRideStatus(ride.status) ? <HomeRideCard ride={ride} /> : null;
}

const styles = StyleSheet.create({ content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.xxl } });
