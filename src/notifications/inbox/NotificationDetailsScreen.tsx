import { type RouteProp, useRoute } from '@react-navigation/native';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { formatDateTime } from '@/core/text/format';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { LETTER_SPACING, SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import { openDestination } from '../push/notificationNavigation';
import { type NotificationDestination, notificationDestination } from '../store/notificationDestination';

const ACTIONS: Partial<Record<NotificationDestination['kind'], string>> = {
  riderHome: 'Về trang chủ',
  riderAvatar: 'Xem tài khoản',
  riderProfile: 'Xem hồ sơ',
  news: 'Xem tin tức',
  chat: 'Mở hội thoại',
  wallet: 'Xem ví',
  referralWallet: 'Xem ví thưởng',
  supportTicket: 'Xem yêu cầu hỗ trợ',
  riderRide: 'Xem chuyến đi',
  riderHistory: 'Xem lịch sử chuyến',
  delivery: 'Xem đơn giao hàng',
};

/** A rider's notification in full, with a button that opens what it is about. */
export function NotificationDetailsScreen() {
  const { notification } = useRoute<RouteProp<RiderRoutes, 'RiderNotificationDetails'>>().params;
  const { title, body, createdAt, data } = notification;
  const date = formatDateTime(createdAt);
  const destination = notificationDestination(notification, 'rider');
  const action = ACTIONS[destination.kind];

  return (
    <ScrollView contentContainerStyle={styles.content}>
      <View style={styles.caption}>
        <RiderGlyph name="notifications-outline" size={16} color={RIDER_PAGE.blue} />
        <Text style={styles.captionText}>THÔNG BÁO ZUVO</Text>
      </View>
      <Text role="heading" selectable style={styles.title}>
        {title}
      </Text>
      {date ? <Text style={APP_TEXT.muted}>{date}</Text> : null}
      <FeedImage imageUrl={data.imageUrl} style={styles.picture} />
      <Text selectable style={styles.body}>
        {body}
      </Text>
      {action && (
        <Pressable
          role="button"
          onPress={() => openDestination(destination)}
          style={({ pressed }) => [styles.action, pressed && PRESSED]}
        >
          <Text style={styles.actionText}>{action}</Text>
          <RiderGlyph name="arrow-forward" size={18} color={RIDER_PAGE.blue} />
        </Pressable>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.md, paddingHorizontal: SPACING.xl, paddingTop: SPACING.xxl },
  caption: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  captionText: {
    ...APP_TEXT.muted,
    flexShrink: 1,
    fontWeight: '700',
    letterSpacing: LETTER_SPACING.wide,
    color: RIDER_PAGE.blue,
  },
  title: { fontSize: 25, lineHeight: 34, fontWeight: '600', color: RIDER_PAGE.ink },
  picture: { width: '100%', aspectRatio: 16 / 9, borderRadius: 20 },
  body: { ...APP_TEXT.body, lineHeight: 24 },
  action: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACING.md,
    marginTop: SPACING.sm,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.md,
    borderRadius: 17,
    backgroundColor: RIDER_PAGE.lavender,
  },
  actionText: { ...APP_TEXT.heading, flexShrink: 1, color: RIDER_PAGE.blue },
});
