import { useEffect, useRef, useState } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { runNetworkAction } from '@/core/network/networkAction';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { useAuthStore } from '@/core/session/authStore';
import { ensureCoreLocationPermission } from '@/maps/location/ensureLocation';
import { showAlert } from '@/platform/alert';
import { randomUUID } from '@/platform/crypto';
import { useLatest } from '@/platform/useLatest';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatRequestError, chatFailureText } from '../conversations/chatRequestError';
import { type ChatLocation, chatService } from '../conversations/chatService';
import { pickChatImage } from './pickChatImage';
import { isShareableFix } from './shareableFix';

/** A photo or position that is about to be sent. Each try carries the same key, so that it is stored once. */
export type ChatAttachmentDraft = DraftOwner &
  ({ kind: 'IMAGE'; uri: string } | { kind: 'LOCATION'; location: ChatLocation });

interface DraftOwner {
  conversationId: string;
  token: string;
  role: UserRole;
  key: string;
}

const INACCURATE = 'Chưa lấy được vị trí đủ chính xác. Vui lòng thử lại.';

export type ChatAttachments = ReturnType<typeof useChatAttachments>;

/** `onSent` takes the stored message. One step at a time, and none beside a text that is being sent. */
export function useChatAttachments(
  conversationId: string | null,
  enabled: boolean,
  textSending: boolean,
  onSent: (message: ChatMessage) => void,
) {
  const token = useAuthStore((state) => state.token);
  const beginPermissionAction = usePermissionAction(conversationId);
  const [draft, setDraft] = useState<ChatAttachmentDraft | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const latest = useLatest({ enabled, textSending });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a draft belongs to one conversation and session
  useEffect(() => {
    setDraft(null);
    setError(null);
  }, [conversationId, token]);

  /** `failure` is shown when the step fails without a text of its own. */
  const runStep = async (failure: string, step: (owner: DraftOwner, scope: PermissionActionScope) => Promise<void>) => {
    const mayBegin = latest.current.enabled && !latest.current.textSending && !isRunning.current;
    const { role, token: sessionToken } = useAuthStore.getState();
    if (!mayBegin || !conversationId || !token || sessionToken !== token) return;
    isRunning.current = true;
    setBusy(true);
    setError(null);
    const { signal, shouldContinue } = beginPermissionAction();
    const isCurrent = () => shouldContinue() && latest.current.enabled;
    try {
      const owner = { conversationId, token, role, key: randomUUID() };
      if (isCurrent()) await step(owner, { signal, shouldContinue: isCurrent });
    } catch (fault) {
      if (isCurrent()) setError(chatFailureText(fault, failure));
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };

  const pickPhoto = (source: 'camera' | 'library') => () =>
    runStep('Không mở được ảnh. Vui lòng thử lại.', async (owner, scope) => {
      const uri = await pickChatImage(source, scope);
      if (uri && scope.shouldContinue()) setDraft({ ...owner, kind: 'IMAGE', uri });
    });

  const refreshLocation = () =>
    runStep('Không lấy được vị trí hiện tại.', async (owner, scope) => {
      const fix = await ensureCoreLocationPermission({ ...scope, role: owner.role, preferFresh: true });
      if (!scope.shouldContinue()) return;
      if (!isShareableFix(fix, Date.now())) return setError(INACCURATE);
      const { lat: latitude, lng: longitude, accuracy, sampledAt } = fix;
      const location = { latitude, longitude, accuracy, sampledAt: new Date(sampledAt).toISOString() };
      setDraft({ ...owner, kind: 'LOCATION', location });
    });

  const send = () =>
    runStep('Chưa gửi được. Vui lòng thử lại.', async (_, { signal, shouldContinue }) => {
      if (!draft) return;
      const message = await runNetworkAction(signal, () => sendDraft(draft, signal));
      if (!shouldContinue()) return;
      if (!confirms(message, draft)) throw new ChatRequestError('Chưa xác nhận được tin đã gửi.');
      onSent(message);
      setDraft(null);
    });

  const choose = () => {
    if (!enabled || textSending || isRunning.current || draft) return;
    const close = { text: 'Đóng', style: 'cancel' } as const;
    const choosePhoto = () =>
      showAlert('Gửi ảnh', undefined, {
        buttons: [
          { text: 'Chụp ảnh', onPress: pickPhoto('camera') },
          { text: 'Chọn ảnh', onPress: pickPhoto('library') },
          close,
        ],
      });
    showAlert('Gửi trong hội thoại', undefined, {
      buttons: [
        { text: 'Gửi ảnh', onPress: choosePhoto },
        { text: 'Vị trí hiện tại', onPress: refreshLocation },
        close,
      ],
    });
  };

  const cancel = () => {
    if (isRunning.current) return;
    setDraft(null);
    setError(null);
  };

  /** The conversation shows the draft's message although its answer was lost. */
  const takeStored = (messages: readonly ChatMessage[]) => {
    if (draft && messages.some((message) => confirms(message, draft))) cancel();
  };

  return { draft, busy, error, choose, send, refreshLocation, cancel, takeStored };
}

const sendDraft = (draft: ChatAttachmentDraft, signal: AbortSignal) =>
  draft.kind === 'IMAGE'
    ? chatService.sendImage(draft.conversationId, draft.uri, draft.key, signal)
    : chatService.sendLocation(draft.conversationId, draft.location, draft.key, signal);

const confirms = (message: ChatMessage, { conversationId, key, kind }: ChatAttachmentDraft) =>
  message.conversationId === conversationId && message.clientRequestId === key && message.kind === kind;
