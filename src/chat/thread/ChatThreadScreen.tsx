import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { AppRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { useKeyboardHeight } from '@/platform/keyboard';
import { AppIcon } from '@/ui/controls/AppIcon';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { HeaderBackButton } from '@/ui/headers/HeaderBackButton';
import { PlainScreenHeader } from '@/ui/headers/PlainScreenHeader';
import { privateImageSource } from '@/ui/images/mediaSources';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { voiceCallManager } from '../calls/voiceCallManager';
import { ChatActionsMenu } from './ChatActionsMenu';
import { ChatEntry } from './ChatEntry';
import { ChatMessageList } from './ChatMessageList';
import { changeOutgoing, useOutgoing, useTextBeingSent } from './outbox';
import { storedAs } from './sendText';
import { useSpokenMessages } from './spokenMessages';
import type { ThreadView } from './threadView';
import { useChatThread } from './useChatThread';
import { useChatThreadActions } from './useChatThreadActions';

type Props = NativeStackScreenProps<AppRoutes, 'ChatThread'>;

/** The conversation of one ride. A tapped notification may replace it with that of another ride. */
export function ChatThreadScreen({ navigation, route }: Props) {
  const { rideId, conversationId } = route.params;
  return <Conversation key={rideId ?? conversationId} goBack={navigation.goBack} params={route.params} />;
}

function Conversation({ params, goBack }: { params: Props['route']['params']; goBack: () => void }) {
  const role = useAuthStore((state) => state.role);
  const isDriver = role === 'driver';
  const token = useAuthStore((state) => state.token);
  const { thread, view, failed, read } = useChatThread(params);
  const { reporting, report, blockBusy, toggleBlock } = useChatThreadActions(thread, () => read(true));
  const { conversationId, rideId, peerName, peerPhone, canSend, contactBlock } = view;
  const mayContact = canSend && !contactBlock.contactBlocked;
  const messages = useShownMessages(view);
  useSpokenMessages(view, role);

  const [photo, setPhoto] = useState<string | null>(null);
  const callBack = useCallback(() => {
    if (rideId) void voiceCallManager.startForRide(rideId, peerPhone);
  }, [rideId, peerPhone]);

  return (
    <View style={styles.page}>
      <PlainScreenHeader
        title={peerName?.trim() || (isDriver ? 'Khách hàng' : 'Tài xế')}
        left={<HeaderBackButton color={COLORS.onPrimary} onPress={goBack} />}
        right={
          conversationId && (
            <ChatActionsMenu
              presentation={isDriver ? undefined : 'rider'}
              reported={view.reportedAt !== null}
              reporting={reporting}
              blockSupported={view.parties !== null && canSend}
              blockedByMe={contactBlock.blockedByMe}
              blockBusy={blockBusy}
              onReport={report}
              onBlock={toggleBlock}
            />
          )
        }
      />
      {(failed || !view.isRead) && (
        <LoadingOrFailed failed={failed} onRetry={() => read(false)} style={failed && styles.retry} />
      )}
      {(failed || view.isRead) && (
        <>
          <ChatMessageList
            messages={messages}
            onCallBack={rideId && mayContact ? callBack : undefined}
            onImagePress={setPhoto}
          />
          <EntryArea>
            {mayContact && conversationId ? (
              <ChatEntry
                conversationId={conversationId}
                messages={view.messages}
                subject={params.conversationId ?? params.rideId ?? 'chat'}
              />
            ) : (
              view.isRead && <ClosedNotice {...view} />
            )}
          </EntryArea>
        </>
      )}
      <ImageViewerModal
        visible={photo !== null && token !== null}
        uri={photo}
        imageSource={photo ? privateImageSource(token, photo) : undefined}
        title="Ảnh trong hội thoại"
        onClose={() => setPhoto(null)}
      />
    </View>
  );
}

/** The messages of the conversation, and the text that is being sent. */
function useShownMessages({ conversationId, messages }: ThreadView) {
  const sent = useTextBeingSent(conversationId);
  return useMemo(() => (!sent || storedAs(messages, sent) ? messages : [...messages, sent.message]), [messages, sent]);
}

/** Leaves room for the phone's lower edge, unless the keyboard covers it. */
function EntryArea({ children }: { children: React.ReactNode }) {
  const insets = useSafeAreaInsets();
  const isKeyboardOpen = useKeyboardHeight() > 0;
  return (
    <View style={[styles.entry, { paddingBottom: SPACING.sm + (isKeyboardOpen ? 0 : insets.bottom) }]}>{children}</View>
  );
}

function ClosedNotice({ conversationId, canSend, contactBlock }: ThreadView) {
  const id = conversationId ?? '';
  const { error } = useOutgoing(id);
  useEffect(() => {
    // The draft was refused only because of the block, so its error must not come back with it.
    if (error) changeOutgoing(id, { error: null });
  }, [id, error]);

  return (
    <View style={styles.notice}>
      <AppIcon name="lock-closed-outline" size={18} color={COLORS.muted} />
      <Text style={styles.noticeText}>{reasonOfClosure(canSend, contactBlock.blockedByMe)}</Text>
    </View>
  );
}

function reasonOfClosure(canSend: boolean, blockedByMe: boolean) {
  if (!canSend) return 'Hội thoại chỉ còn để xem';
  return blockedByMe
    ? 'Bạn đã chặn liên hệ trong chuyến này · Chặn tự hết khi chuyến kết thúc'
    : 'Liên hệ bị chặn trong chuyến này · Bạn vẫn có thể theo dõi chuyến và gửi hỗ trợ';
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.pageBackground },
  retry: { flexGrow: 0 },
  entry: {
    paddingTop: SPACING.sm,
    paddingHorizontal: SCREEN_GUTTER,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  notice: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
  },
  noticeText: { ...APP_TEXT.muted, flexShrink: 1, textAlign: 'center' },
});
