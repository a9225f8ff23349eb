/*
 * Builds the driver's home from navigation rows placed inside AccountMatters, with an unread badge
 * on the inbox row. The counts live in a shared source: the page asks for a refresh on each focus
 * and reads the result through useUnreadCount. Local builds get a map row and a contact block as
 * well.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';
import { StyleSheet } from 'react-native';
import { isLocalApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import { refreshUnreadCounts, useUnreadCount } from '@/notifications/unreadCounts';
import { AccountNavigationRow } from '@/ui/account/AccountNavigationRow';
import { FirstScreenView } from '@/ui/controls/FirstScreenView';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { AccountMatters } from './AccountMatters';
import { HomeIntroduction } from './HomeIntroduction';

/**
 * Waiting for afterStartup() before the import keeps this chunk out of the startup work.
 */
const RunningRideContact = lazyScreen(async () => {
  await afterStartup();
  return (await import('./RunningRideContact')).RunningRideContact;
});

/** The driver's home until the dashboard exists. */
export function DriverHomePage() {
  const navigation = useNavigation();
  // The inbox badge covers both kinds: 2 unread notifications and 3 unread news items show as 5.
  const unread = useUnreadCount('notifications') + useUnreadCount('news');
  // useCallback keeps the effect's identity stable, otherwise it would run again on each render
  // while the page is focused. The void matters too: the effect must return undefined or a cleanup
  // function, not a promise.
  useFocusEffect(useCallback(() => void refreshUnreadCounts(), []));

  const rows = (
    <>
      <AccountNavigationRow
        icon="mail-outline"
        title="Hộp thư"
        badge={unread}
        onPress={() => navigation.navigate('NotificationInbox')}
      />
      <AccountNavigationRow
        icon="chatbubbles-outline"
        title="Tin nhắn"
        onPress={() => navigation.navigate('ChatList')}
      />
      <AccountNavigationRow icon="grid" title="Chức năng" onPress={() => navigation.navigate('DriverFunctions')} />
      <AccountNavigationRow
        icon="people"
        title="Khách của tôi"
        onPress={() => navigation.navigate('DriverCustomers')}
      />
      {isLocalApp() && (
        <AccountNavigationRow icon="map" title="Bản đồ chuyến đi" onPress={() => navigation.navigate('TripMap')} />
      )}
    </>
  );
  // HomeIntroduction is a sibling of AccountMatters, so it stays outside the scrolling column.
  return (
    <FirstScreenView style={styles.page}>
      <AccountMatters rows={rows}>{isLocalApp() && <RunningRideContact />}</AccountMatters>
      <HomeIntroduction />
    </FirstScreenView>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
