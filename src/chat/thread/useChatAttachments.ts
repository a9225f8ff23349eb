/*
 * Prepares a photo or the current position as a draft, which the user then sends or discards.
 * Draft, text and error live in the outbox under the conversation's id, so this hook and the
 * sending code see the same state. `choose` leads to `pickPhoto` or `refreshLocation`; both run
 * through `prepare`, which stores the draft, and `send` hands on only the id.
 */
import { useRef, useState } from 'react';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { useCameraDraft } from '@/core/screen/useCameraDraft';
import { showAlert } from '@/platform/alert';
import { randomUUID } from '@/platform/crypto';
import { chatFailureText } from '../conversations/chatRequestError';
import { draftPosition } from './draftPosition';
import { changeOutgoing, outgoingOf, useOutgoing } from './outbox';
import { type ChatImageSource, pickChatImage } from './pickChatImage';
import { sendDraft } from './sendOutgoing';

export type ChatAttachments = ReturnType<typeof useChatAttachments>;

/** What is restored if the phone ends the app behind the camera. */
interface Interrupted {
  /** The text in the entry. */
  text: string;
  source: ChatImageSource;
}

/**
 * The photo or position that the user wants to send. Only one step runs at a time, and none while a text is being sent.
 */
export function useChatAttachments(conversationId: string) {
  const beginPermissionAction = usePermissionAction(conversationId);
  const { draft, sendingDraft, error } = useOutgoing(conversationId);
  const [preparing, setPreparing] = useState(false);
  // Changes at once, while the state changes with the next render. Two quick taps would both pass
  // a check of the state.
  const isPreparing = useRef(false);
  const change = (changes: Parameters<typeof changeOutgoing>[1]) => changeOutgoing(conversationId, changes);
  const isFree = () => {
    // Read from the outbox at the time of the call, because the values of the last render may be
    // outdated.
    const { sending, sendingDraft } = outgoingOf(conversationId);
    return !isPreparing.current && !sending && !sendingDraft;
  };

  /**
   * Runs a step that makes a draft. Leaving the screen ends it. `failure` is shown if the error has no text of its own.
   */
  const prepare = async (failure: string, step: (scope: PermissionActionScope) => Promise<void>) => {
    if (!isFree()) return;
    isPreparing.current = true;
    setPreparing(true);
    change({ error: null });
    const scope = beginPermissionAction();
    try {
      await step(scope);
    } catch (fault) {
      // A failure after the user has left is dropped, so that it does not wait in the outbox for
      // the next visit.
      if (scope.shouldContinue()) change({ error: chatFailureText(fault, failure) });
    } finally {
      isPreparing.current = false;
      setPreparing(false);
    }
  };

  const pickPhoto = (source: ChatImageSource) => () =>
    prepare('Không mở được ảnh. Vui lòng thử lại.', async (scope) => {
      const { text } = outgoingOf(conversationId);
      // The entries carry what the restoring callback below needs. `subject` is declared later,
      // but this runs only after the whole hook has run.
      const uri = await pickChatImage(source, scope, { subject, entries: { text, source } });
      // Without a picture the earlier draft stays. Each picked photo gets a key of its own.
      if (uri) change({ draft: { conversationId, key: randomUUID(), kind: 'IMAGE', uri } });
    });

  const subject = useCameraDraft<Interrupted>(`chat:${conversationId}`, ({ text, source }) => {
    // Text that is already in the entry wins; the saved text only fills an empty one.
    change({ text: outgoingOf(conversationId).text || text });
    // This pick passes on "interrupted" as its source, so entries saved from it would not start
    // yet another pick.
    if (source === 'camera') void pickPhoto('interrupted')();
  });

  const refreshLocation = () =>
    prepare('Không lấy được vị trí hiện tại.', async (scope) => {
      const position = await draftPosition(conversationId, scope);
      if (scope.shouldContinue()) change({ draft: position });
    });

  const choose = () => {
    // An existing draft must be sent or cancelled first. `refreshLocation` lacks this check, so it
    // can replace a position.
    if (!isFree() || draft) return;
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

  const send = () => {
    if (isFree()) void sendDraft(conversationId);
  };
  const cancel = () => {
    if (isFree()) change({ draft: null, error: null });
  };

  return {
    draft,
    isSending: sendingDraft,
    busy: preparing || sendingDraft,
    error,
    choose,
    send,
    refreshLocation,
    cancel,
  };
}
