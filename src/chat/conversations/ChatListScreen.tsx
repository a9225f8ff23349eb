import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useCallback } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { AppIcon } from '@/ui/controls/AppIcon';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { MarkAllReadButton } from '@/ui/controls/MarkAllReadButton';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { ConversationRow } from './ConversationRow';
import type { ChatConversation } from './chatRecords';
import { useChatList } from './useChatList';

/** The conversations of all rides, the latest first. */
export function ChatListScreen({ navigation }: NativeStackScreenProps<AppRoutes, 'ChatList'>) {
  const { conversations, loading, failed, retry, markAllRead } = useChatList();
  const open = useCallback(
    ({ id: conversationId, rideId, peerName, peerPhone }: ChatConversation) =>
      navigation.navigate('ChatThread', { conversationId, rideId, peerName, peerPhone }),
    [navigation],
  );
  const isEmpty = !conversations?.length;
  const loadingOrFailed = <LoadingOrFailed failed={failed} retrying={loading} onRetry={retry} />;

  if (!conversations && !failed) return loadingOrFailed;
  return (
    <>
      <FlatList
        data={conversations ?? []}
        renderItem={({ item }) => <ConversationRow conversation={item} onOpen={open} />}
        keyExtractor={({ id }) => id}
        ListHeaderComponent={
          <View style={styles.top}>
            <Introduction />
            {failed && !isEmpty && loadingOrFailed}
          </View>
        }
        ListEmptyComponent={failed ? loadingOrFailed : <EmptyState textOnly title="Chưa có tin nhắn mới" />}
        contentContainerStyle={styles.content}
      />
      <MarkAllReadButton visible={!isEmpty} onPress={markAllRead} />
    </>
  );
}

function Introduction() {
  return (
    <View style={styles.introduction}>
      <AppIcon name="chatbubbles-outline" size={24} container="soft" containerSize={44} />
      <View style={styles.introductionTexts}>
        <Text style={APP_TEXT.heading}>Cuộc trò chuyện</Text>
        <Text style={APP_TEXT.muted}>Trao đổi trực tiếp trong từng chuyến đi</Text>
      </View>
    </View>
  );
}

const ROOM_FOR_BUTTON = 96;

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, gap: 10, paddingBottom: ROOM_FOR_BUTTON },
  top: { gap: 10 },
  introduction: {
    ...APP_SURFACE.softCard,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    padding: SPACING.md,
  },
  introductionTexts: { flex: 1 },
});
