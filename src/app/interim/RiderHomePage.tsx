/*
 * Puts together the rider's home tab: a header with the unread count, a scrolling area with news,
 * and trial entries in local builds. HomeStartup holds back readiness for a rider until the update
 * check has cleared that audience. The news and contact sections load lazily after startup, and
 * the unread counts are refreshed on each focus.
 */
import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { isLocalApp } from '@/core/config/appVariant';
import { afterStartup } from '@/core/popups/queuedAlert';
import { lazyScreen } from '@/core/screen/lazyScreen';
import type { RiderRoutes } from '@/core/screen/routes';
import { refreshUnreadCounts, useUnreadCount } from '@/notifications/unreadCounts';
import { RiderTabHeader } from '@/ui/rider/RiderTabHeader';
import { useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { HomeIntroduction } from './HomeIntroduction';
import { HomeStartup } from './HomeStartup';
import { TrialBookingButtons } from './TrialBookingButtons';

/**
 * The contact block is fetched after startup, and only once something renders it, which here needs
 * a local build.
 */
const RunningRideContact = lazyScreen(async () => {
  await afterStartup();
  return (await import('./RunningRideContact')).RunningRideContact;
});
/**
 * News waits for startup as well, so the header and the page frame do not depend on its code being
 * loaded.
 */
const RiderHomeNewsSection = lazyScreen(async () => {
  await afterStartup();
  return (await import('@/notifications/news/RiderHomeNewsSection')).RiderHomeNewsSection;
});

/** The rider's home tab until its own screen exists: the running ride, and the news. */
export function RiderHomePage() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  // This ref has to stay on the ScrollView below, as it is the hook's only handle on the list it
  // resets.
  const content = useRiderTabScrollReset();
  // The header counts notifications alone. Unread news is not added here.
  const unread = useUnreadCount('notifications');
  // The stable callback limits the refresh to focus changes, and void stops its promise from being
  // taken for a cleanup function.
  useFocusEffect(useCallback(() => void refreshUnreadCounts(), []));

  // NotificationInbox is a screen nested in RiderTabs, so its name and params travel inside the
  // params of RiderTabs. ChatList and RiderNewsDetails are reached directly.
  return (
    <HomeStartup style={styles.page}>
      <RiderTabHeader
        unread={unread}
        onNotifications={() =>
          navigation.navigate('RiderTabs', { screen: 'NotificationInbox', params: { tab: 'notifications' } })
        }
        onMessages={() => navigation.navigate('ChatList')}
      />
      <ScrollView ref={content} contentContainerStyle={styles.content}>
        {isLocalApp() && <TrialBookingButtons />}
        {isLocalApp() && <RunningRideContact />}
        <RiderHomeNewsSection onOpenArticle={(article) => navigation.navigate('RiderNewsDetails', { article })} />
      </ScrollView>
      <HomeIntroduction />
    </HomeStartup>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, ...APP_SURFACE.page },
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.xxl },
});
