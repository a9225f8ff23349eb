import { useEffect } from 'react';
import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  TextInput,
  View,
  type ViewStyle,
} from 'react-native';
import { sendByKey } from '@/platform/keyboard';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_TEXT, NO_FOCUS_RING, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatAttachmentComposer } from './ChatAttachmentComposer';
import { changeOutgoing, dropStored, useOutgoing } from './outbox';
import { sendTyped } from './sendOutgoing';
import { useChatAttachments } from './useChatAttachments';

interface Props {
  conversationId: string;
  messages: readonly ChatMessage[];
  /** Names the visit: the entry gets the focus once per visit. */
  subject: string;
}

/** The entry for messages. It is a component of its own so that typing redraws nothing else. */
export function ChatEntry({ conversationId, messages, subject }: Props) {
  const outgoing = useOutgoing(conversationId);
  const { text } = outgoing;
  const sending = outgoing.sending !== null;
  const attachment = useChatAttachments(conversationId);
  const { draft, busy, choose } = attachment;
  const input = useEntryInputFocus(!sending, subject);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes may show that a text was stored
  useEffect(() => dropStored(conversationId, messages), [conversationId, messages, sending, busy]);

  const isReady = text.trim() !== '' && !sending && !busy && !draft;
  const submit = () => {
    if (isReady) void sendTyped(conversationId, messages);
  };

  return (
    <View>
      <ChatAttachmentComposer attachment={attachment} enabled={!sending} />
      <View style={styles.row}>
        <RoundButton
          icon="add"
          label="Gửi ảnh hoặc vị trí"
          disabled={sending || busy || draft !== null}
          busy={busy}
          color={COLORS.primary}
          onPress={choose}
          style={styles.attach}
        />
        <TextInput
          ref={input}
          value={text}
          // Editable while a message is being sent: otherwise the keyboard would close, and letters would be lost.
          onChangeText={(typed) => changeOutgoing(conversationId, { text: typed })}
          placeholder="Nhập tin nhắn…"
          placeholderTextColor={COLORS.placeholder}
          aria-label="Nhập tin nhắn"
          multiline
          {...sendByKey(submit)}
          style={styles.input}
        />
        <RoundButton
          icon="send"
          label="Gửi tin nhắn"
          disabled={!isReady}
          busy={sending}
          color={COLORS.onPrimary}
          onPress={submit}
          style={styles.send}
        />
      </View>
    </View>
  );
}

interface RoundButtonProps {
  icon: IconName;
  label: string;
  color: string;
  disabled: boolean;
  busy: boolean;
  onPress: () => void;
  style: StyleProp<ViewStyle>;
}

function RoundButton({ icon, label, color, disabled, busy, onPress, style }: RoundButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={busy}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.round, style, pressed && PRESSED, disabled && styles.dimmed]}
    >
      {busy ? <ActivityIndicator size="small" color={color} /> : <AppIcon name={icon} size={22} color={color} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  round: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center', flexShrink: 0 },
  attach: { backgroundColor: COLORS.primaryLight },
  send: { backgroundColor: COLORS.primary },
  dimmed: { opacity: 0.45 },
  input: {
    ...APP_TEXT.body,
    ...NO_FOCUS_RING,
    flex: 1,
    minHeight: 44,
    maxHeight: 100,
    paddingHorizontal: SPACING.lg,
    paddingVertical: 11,
    borderRadius: 22,
    backgroundColor: COLORS.control,
  },
});
