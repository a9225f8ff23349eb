import {
  CommonActions,
  type NavigationProp,
  type RouteProp,
  useFocusEffect,
  useNavigation,
  useRoute,
} from '@react-navigation/native';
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

/** The inbox with notifications and news. It is a tab in the rider app and a page in the driver app. */
export function NotificationInboxScreen() {
  const navigation = useNavigation<Navigation>();
  const isRider = useAuthStore((state) => state.role === 'rider');
  const [tab, selectTab] = useInboxTab();
  const unread = {
    notifications: useNotificationStore((state) => state.unreadCount),
    news: useNewsStore((state) => state.unreadCount),
  };
  useWayHome(isRider);

  /** Riders first see the notification in full. Drivers, who may be on the road, go straight to what it is about. */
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

/**
 * The shown tab is a parameter of the route, because the menu, a notification and the bell in the header can select it,
 * too.
 */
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
    navigation.navigate('ChatList'); // chats have a page of their own
  }, [asked, navigation, tab]);

  useFocusEffect(
    useCallback(() => {
      void useNewsStore.getState().fetchUnreadCount({ force: true });
      if (tab === 'news') void useNotificationStore.getState().fetchList(); // so that the other tab is ready
    }, [tab]),
  );
  return [tab, (next) => navigation.setParams({ tab: next })];
}

/**
 * The phone's back button leads a rider from this tab to the home, the first tab, whichever tab came before. The tabs
 * forget the earlier ones, because the next press would open this tab again: the rider could never leave the app.
 */
function useWayHome(isRider: boolean) {
  const navigation = useNavigation<Navigation>();
  useHardwareBack(isRider, () =>
    navigation.dispatch(({ routes }) =>
      CommonActions.reset({ index: 0, routes: routes.map(({ key, name, params }) => ({ key, name, params })) }),
    ),
  );
}

const styles = StyleSheet.create({ page: { flex: 1, ...APP_SURFACE.page } });
