import { useCallback, useEffect, useMemo, useRef } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { useAuthStore } from '@/core/session/authStore';
import { SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { useVoiceCallStore } from '../calls/voiceCallStore';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatMessageBubble } from './ChatMessageBubble';

interface Props {
  /** Oldest first. */
  messages: ChatMessage[];
  onCallBack?: () => void;
  onImagePress: (address: string) => void;
}

/** The messages, with the newest at the lower edge. */
export function ChatMessageList({ messages, onCallBack, onImagePress }: Props) {
  const role = useAuthStore((state) => state.role);
  const token = useAuthStore((state) => state.token);
  const callDisabled = useVoiceCallStore((state) => state.busy || state.call !== null);
  const list = useRef<FlatList<ChatMessage>>(null);
  // The list is inverted: it begins with the newest message, and draws older ones only when they scroll into view.
  const newestFirst = useMemo(() => [...messages].reverse(), [messages]);
  const newestId = newestFirst[0]?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the list scrolls to each new message
  useEffect(() => list.current?.scrollToOffset({ offset: 0, animated: true }), [newestId]);

  const renderItem = useCallback(
    ({ item }: { item: ChatMessage }) => (
      <ChatMessageBubble
        message={item}
        role={role}
        token={token}
        onCallBack={onCallBack}
        callDisabled={callDisabled}
        onImagePress={onImagePress}
      />
    ),
    [role, token, onCallBack, callDisabled, onImagePress],
  );

  return (
    <FlatList
      ref={list}
      inverted
      data={newestFirst}
      renderItem={renderItem}
      keyExtractor={idOf}
      keyboardShouldPersistTaps="handled"
      initialNumToRender={15}
      windowSize={7}
      style={styles.list}
      contentContainerStyle={styles.content}
    />
  );
}

const idOf = ({ id }: ChatMessage) => id;

const styles = StyleSheet.create({
  list: { flex: 1 },
  // If there are only a few messages, they stand at the upper edge.
  content: { flexGrow: 1, justifyContent: 'flex-end', padding: SCREEN_GUTTER, paddingTop: SPACING.sm },
});
