import { CommonActions, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { useUnreadCount } from '@/notifications/unreadCounts';
import { onHardwareBack } from '@/platform/hardwareBack';
import { usePressPause } from '@/platform/pressPause';
import { DRIVER_REGISTRATION_WARNING_LABEL } from '@/ui/account/profileStatus';
import { useAnnouncement } from '@/ui/controls/AnnouncedText';
import { type DriverMenuEntry, DriverSidebar } from '../panels/DriverSidebar';
import { useHome } from './home';
import type { DriverMenuWarnings } from './MenuWarnings';

const MenuWarnings = lazyScreen(async () => (await import('./MenuWarnings')).MenuWarnings);

/** The open menu. It stays open below the pages that it opens. */
export function DashboardDrawer() {
  const width = useHome(({ layout }) => layout.places.drawerWidth);
  const driver = useHome(({ record }) => record.driver);
  const openPanel = useHome((home) => home.openPanel);
  const profile = useAuthStore((state) => state.profile);
  const isFocused = useIsFocused();
  const [warnings, setWarnings] = useState<DriverMenuWarnings>({ personal: false, registration: false });
  const entries = useMenuEntries(warnings);
  const close = () => openPanel(null);
  usePressPause();
  useAnnouncement('Menu');

  useEffect(() => {
    if (!isFocused) return;
    return onHardwareBack(() => {
      openPanel(null);
      return true;
    });
  }, [isFocused, openPanel]);

  return (
    <View style={styles.layer}>
      <MenuWarnings onChange={setWarnings} />
      <Pressable aria-hidden tabIndex={-1} onPress={close} style={styles.backdrop} />
      <View aria-modal onAccessibilityEscape={close} style={[styles.panel, { width }]}>
        <DriverSidebar driver={driver} profile={profile} items={entries} onClose={close} />
      </View>
    </View>
  );
}

type Entry = Pick<DriverMenuEntry, 'icon' | 'title'> & {
  leadsTo: keyof DriverRoutes;
  section?: NonNullable<DriverRoutes['DriverAccountSection']>['section'];
  warning?: keyof DriverMenuWarnings;
};

const INBOX = 'NotificationInbox';

const ENTRIES: Entry[] = [
  {
    icon: 'person-outline',
    title: 'Thông tin cá nhân',
    leadsTo: 'DriverAccountSection',
    section: 'private',
    warning: 'personal',
  },
  { icon: 'trending-up-outline', title: 'Thu nhập hôm nay', leadsTo: 'DriverEarnings' },
  { icon: 'wallet-outline', title: 'Ví của tôi', leadsTo: 'DriverWallet' },
  { icon: 'briefcase-outline', title: 'Dịch vụ', leadsTo: 'DriverAccountSection', section: 'services' },
  { icon: 'people-outline', title: 'Khách của tôi', leadsTo: 'DriverCustomers' },
  { icon: 'time-outline', title: 'Lịch sử chuyến', leadsTo: 'DriverHistory' },
  { icon: 'mail-outline', title: 'Hộp thư', leadsTo: INBOX },
  { icon: 'gift-outline', title: 'Ví thưởng', leadsTo: 'DriverReferralWallet' },
  {
    icon: 'settings-outline',
    title: 'Cài đặt',
    leadsTo: 'DriverAccountSection',
    section: 'settings',
    warning: 'registration',
  },
];

function useMenuEntries(warnings: DriverMenuWarnings): DriverMenuEntry[] {
  const { dispatch } = useNavigation();
  const unread = useUnreadCount('notifications') + useUnreadCount('news');
  return ENTRIES.map(({ leadsTo, section, warning, ...entry }) => ({
    ...entry,
    badge: leadsTo === INBOX ? unread : undefined,
    reviewWarning: warning && warnings[warning],
    reviewWarningLabel: warning === 'registration' ? DRIVER_REGISTRATION_WARNING_LABEL : undefined,
    onPress: () => dispatch(CommonActions.navigate(leadsTo, section && { section })),
  }));
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 30, elevation: 30 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(15,23,42,0.42)' },
  panel: { position: 'absolute', top: 0, bottom: 0, left: 0 },
});
