import { type NavigationProp, type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { useHardwareBack } from '@/core/screen/useHardwareBack';
import { useAuthStore } from '@/core/session/authStore';
import { AdaptiveScreen } from '@/ui/theme/AdaptiveScreen';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { InboxNewsFeed } from '../news/InboxNewsFeed';
import type { NewsArticle } from '../news/newsService';
import { useNewsStore } from '../news/newsStore';
import { openDestination } from '../push/notificationNavigation';
import type { AppNotification } from '../store/appNotification';
import { notificationDestination } from '../store/notificationDestination';
import { useNotificationStore } from '../store/notificationStore';
import { InboxHeader } from './InboxHeader';
import { type InboxTab, InboxTabBar } from './InboxTabBar';
import { NotificationList } from './NotificationList';

type Navigation = NavigationProp<AppRoutes, 'NotificationInbox'>;

/** What the operator has to say, to the user and to everybody. A tab of the rider's app, a page of the driver's. */
export function NotificationInboxScreen() {
  const navigation = useNavigation<Navigation>();
  const isRider = useAuthStore((state) => state.role === 'rider');
  const [tab, selectTab] = useInboxTab();
  const unread = {
    notifications: useNotificationStore((state) => state.unreadCount),
    news: useNewsStore((state) => state.unreadCount),
  };
  useWayHome(isRider);

  /** A rider first reads all of it; a driver, who may be on the road, is led to its place. */
  const openNotification = (notification: AppNotification) => {
    if (isRider) return navigation.navigate('RiderNotificationDetails', { notification });
    const destination = notificationDestination(notification, 'driver');
    if (destination.kind !== 'inbox' && destination.kind !== 'none') openDestination(destination);
  };
  const openArticle = (article: NewsArticle) =>
    navigation.navigate(isRider ? 'RiderNewsDetails' : 'DriverNewsDetails', { article });

  return (
    <View style={styles.page}>
      <InboxHeader isRider={isRider} />
      <AdaptiveScreen bottomInset={false}>
        <InboxTabBar isRider={isRider} shown={tab} unread={unread} onSelect={selectTab} />
        {tab === 'news' ? (
          <InboxNewsFeed isRider={isRider} onOpen={openArticle} />
        ) : (
          <NotificationList isRider={isRider} onOpen={openNotification} />
        )}
      </AdaptiveScreen>
    </View>
  );
}

/** The shown tab is a parameter of the route: the menu, a notification and the header's bell choose it, too. */
function useInboxTab(): [InboxTab, (tab: InboxTab) => void] {
  const navigation = useNavigation<Navigation>();
  const asked = useRoute<RouteProp<AppRoutes, 'NotificationInbox'>>().params?.tab;
  const tab: InboxTab = asked === 'news' ? 'news' : 'notifications';
  const shownBefore = useRef(tab);

  useEffect(() => {
    if (asked !== 'messages') {
      shownBefore.current = tab;
      return;
    }
    navigation.setParams({ tab: shownBefore.current });
    navigation.navigate('ChatList'); // chats have pages of their own
  }, [asked, navigation, tab]);

  useFocusEffect(
    useCallback(() => {
      void useNewsStore.getState().fetchUnreadCount({ force: true });
      if (tab === 'news') void useNotificationStore.getState().fetchList(); // ahead of a look at the other tab
    }, [tab]),
  );
  return [tab, (next) => navigation.setParams({ tab: next })];
}

/** The phone's back button leads a rider from this tab to the home, whichever tab came before. */
function useWayHome(isRider: boolean) {
  const navigation = useNavigation<Navigation>();
  useHardwareBack(isRider, () => navigation.navigate('RiderTabs', { screen: 'RiderHome' }));
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
