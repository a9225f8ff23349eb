/*
 * Draws one notification as a pressable card with title, time, text and picture. Unread entries
 * get a tinted background, a dot and a spoken "Chưa đọc". The card does not mark anything as read:
 * it reports the press, and its look follows `readAt`.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatDateTime } from '@/core/text/format';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import type { AppNotification } from '../store/appNotification';

interface Props {
  item: AppNotification;
  onPress: () => void;
}

/** A notification in the driver's inbox. */
export function NotificationCard({ item, onPress }: Props) {
  const { title, data, readAt, createdAt } = item;
  // Emptied before the label is built, so a repeated text is neither shown nor read aloud.
  const body = repeatsTitle(item) ? '' : item.body;
  // Empty parts drop out: an unread entry without a body reads "Chưa đọc. " and the title, a read
  // one just the title.
  const label = [!readAt && 'Chưa đọc', title, body].filter(Boolean).join('. ');
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-valuetext={formatDateTime(createdAt)}
      onPress={onPress}
      style={({ pressed }) => [styles.card, !readAt && styles.unread, pressed && styles.pressed]}
    >
      <View style={styles.heading}>
        {!readAt && <View style={styles.dot} />}
        <Text style={styles.title}>{title}</Text>
      </View>
      <Text style={APP_TEXT.muted}>{formatDateTime(createdAt)}</Text>
      {body ? <Text style={APP_TEXT.body}>{body}</Text> : null}
      <FeedImage imageUrl={data.imageUrl} style={styles.picture} />
    </Pressable>
  );
}

/** The body of the welcome after a registration may only repeat the title. */
function repeatsTitle({ type, title, body }: AppNotification): boolean {
  // Ignores outer spaces and one final full stop, so "Xin chào. " equals "Xin chào", but "Xin
  // chào!" does not.
  const plain = (text: string) => text.trim().replace(/\.$/, '');
  return type === 'REGISTRATION_COMPLETED' && plain(title) === plain(body);
}

/**
 * `flex: 1` with `minWidth: 0` lets a long title wrap beside the dot. The picture's ratio fixes
 * its height from the card's width, whatever the size of the image.
 */
const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.xs, padding: SPACING.lg },
  unread: { backgroundColor: COLORS.primarySoft },
  pressed: { opacity: 0.8 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: COLORS.primary },
  title: { ...APP_TEXT.heading, flex: 1, minWidth: 0 },
  picture: { width: '100%', aspectRatio: 16 / 9, marginTop: SPACING.xs, borderRadius: 8 },
});
