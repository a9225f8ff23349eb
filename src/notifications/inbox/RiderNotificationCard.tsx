import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatDateTime } from '@/core/text/format';
import { RiderGlyph, type RiderGlyphName } from '@/ui/rider/RiderGlyph';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import { InboxCardFooter } from '../feed/InboxCardFooter';
import type { AppNotification } from '../store/appNotification';

interface Props {
  item: AppNotification;
  onPress: () => void;
}

/** A notification in the rider's inbox. */
export function RiderNotificationCard({ item, onPress }: Props) {
  const { type, title, body, data, readAt, createdAt } = item;
  const { icon, color, tile } = notificationAppearance(type);
  return (
    <Pressable
      role="button"
      aria-label={[!readAt && 'Chưa đọc', title, body].filter(Boolean).join('. ')}
      aria-valuetext={formatDateTime(createdAt)}
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.row}>
        <View style={[styles.tile, { backgroundColor: tile }]}>
          <RiderGlyph name={icon} size={23} color={color} />
        </View>
        <View style={styles.texts}>
          <View style={styles.heading}>
            <Text style={styles.title}>{title}</Text>
            {!readAt && <View style={styles.dot} />}
          </View>
          {body ? <Text style={APP_TEXT.body}>{body}</Text> : null}
        </View>
      </View>
      <FeedImage imageUrl={data.imageUrl} style={styles.picture} />
      <InboxCardFooter date={formatDateTime(createdAt)} />
    </Pressable>
  );
}

interface Appearance {
  icon: RiderGlyphName;
  color: string;
  tile: string;
}

/** The icon says what a notification is about. The first rule that applies decides. */
export function notificationAppearance(type: string): Appearance {
  const speaksOf = (...words: string[]) => words.some((word) => type.includes(word));
  if (type === 'REGISTRATION_COMPLETED') return { icon: 'shield-checkmark', color: '#006C50', tile: '#8EF1C5' };
  if (speaksOf('REFERRAL', 'VOUCHER')) return { icon: 'gift-outline', color: '#31AAFF', tile: '#DCE4FF' };
  if (speaksOf('TOPUP', 'COMMISSION', 'WALLET')) return { icon: 'wallet-outline', color: '#0054D8', tile: '#C9E7FF' };
  return { icon: 'notifications-outline', color: '#2665F4', tile: '#E5EBFF' };
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg, borderRadius: 20 },
  pressed: { opacity: 0.7 },
  row: { flexDirection: 'row', gap: SPACING.md },
  tile: { width: 44, height: 44, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: SPACING.xs },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { ...APP_TEXT.heading, flexShrink: 1, minWidth: 0 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: '#E43D4E' },
  picture: { width: '100%', aspectRatio: 2.3, borderRadius: 17 },
});
