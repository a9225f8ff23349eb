import { StyleSheet, Text, View } from 'react-native';
import { formatDateTime } from '@/core/text/format';
import { useChangeAnnouncement } from '@/ui/controls/AnnouncedText';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { SupportMessage } from './supportRecords';

export function TicketConversation({ messages }: { messages: SupportMessage[] }) {
  const newest = messages.at(-1);
  useChangeAnnouncement(newest ? wordsFor(newest) : '', newest?.id ?? '');

  return (
    <View style={styles.messages}>
      <Text role="heading" aria-level={2} style={APP_TEXT.heading}>
        Trao đổi
      </Text>
      {messages.map((message) => (
        <Bubble key={message.id} message={message} />
      ))}
    </View>
  );
}

const wordsFor = ({ sender, body }: SupportMessage) => (sender === 'ADMIN' ? `zuvo: ${body}` : 'Đã gửi');

function Bubble({ message: { sender, createdAt, body } }: { message: SupportMessage }) {
  const isFromSupport = sender === 'ADMIN';
  return (
    <View style={[styles.bubble, isFromSupport ? styles.fromSupport : styles.fromUser]}>
      <Text style={APP_TEXT.muted}>
        {isFromSupport ? 'zuvo' : 'Bạn'} · {formatDateTime(createdAt ?? '')}
      </Text>
      <Text selectable style={APP_TEXT.body}>
        {body}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  messages: { gap: SPACING.md },
  bubble: { ...APP_SURFACE.card, maxWidth: '92%', paddingHorizontal: 14, paddingVertical: 10 },
  fromSupport: { alignSelf: 'flex-start', backgroundColor: COLORS.primaryLight, borderColor: COLORS.primaryLight },
  fromUser: { alignSelf: 'flex-end' },
});
