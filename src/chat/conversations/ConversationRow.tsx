import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatClock, formatDayMonth } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import type { ChatConversation } from './chatRecords';

interface Props {
  conversation: ChatConversation;
  onOpen: (conversation: ChatConversation) => void;
}

/** A conversation in the list of all conversations. */
export const ConversationRow = memo(function ConversationRow({ conversation, onOpen }: Props) {
  const { peerName, rideId, lastMessageAt, lastMessage, canSend } = conversation;
  return (
    <Pressable
      role="button"
      onPress={() => onOpen(conversation)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={[styles.person, !canSend && styles.closedPerson]}>
        <AppIcon name="person" size={22} color={canSend ? COLORS.primary : COLORS.muted} />
      </View>
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {peerName}
          </Text>
          <Text style={APP_TEXT.muted}>{timeLabel(lastMessageAt, Date.now())}</Text>
        </View>
        <Text numberOfLines={1} style={[styles.message, !lastMessage && styles.noMessage]}>
          {lastMessage?.body ?? 'Chưa có tin nhắn'}
        </Text>
        <View style={[styles.line, styles.ride]}>
          <View style={[styles.line, styles.rideCode]}>
            <AppIcon name="car-outline" size={16} color={APP_UI.muted} />
            <Text style={[APP_TEXT.muted, styles.shrinking]}>{`Chuyến ${rideId.slice(0, 8)}`}</Text>
          </View>
          {!canSend && <Text style={styles.badge}>Đã kết thúc</Text>}
        </View>
      </View>
      <AppIcon name="chevron-forward" size={20} color={COLORS.placeholder} />
    </Pressable>
  );
});

/** The time if the message is from today, otherwise the day. Both are in the phone's time zone. */
const timeLabel = (time: string, now: number) =>
  new Date(time).toDateString() === new Date(now).toDateString() ? formatClock(time) : formatDayMonth(time);

const styles = StyleSheet.create({
  row: { ...APP_SURFACE.card, flexDirection: 'row', alignItems: 'center', gap: SPACING.md, padding: SPACING.md },
  pressed: { backgroundColor: COLORS.surface },
  person: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.primaryLight,
  },
  closedPerson: { backgroundColor: COLORS.control },
  texts: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { ...APP_TEXT.heading, flex: 1 },
  message: APP_TEXT.body,
  noMessage: { fontStyle: 'italic', color: APP_UI.muted },
  ride: { flexWrap: 'wrap' },
  rideCode: { gap: SPACING.xs, flexShrink: 1 },
  shrinking: { flexShrink: 1 },
  badge: {
    ...APP_TEXT.muted,
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
    overflow: 'hidden',
    backgroundColor: COLORS.control,
  },
});
