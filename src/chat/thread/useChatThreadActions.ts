/*
 * Reports a conversation and blocks or unblocks the contact, each after a question to the user.
 * Both actions check the store, ask, and then pass a request to `useOneRequest`, which keeps a
 * second one out and decides what to tell. The store is the judge of success when a request fails:
 * after an unclear failure the thread is read again, and `isDone` looks at the result.
 */
import { useRef, useState } from 'react';
import { extractApiError, isApiConnectionError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showAlert } from '@/platform/alert';
import { resolveWithin } from '@/platform/resolveWithin';
import { ChatRequestError } from '../conversations/chatRequestError';
import { chatService } from '../conversations/chatService';
import { newerContactBlock } from '../conversations/contactBlock';
import { rideContactBlockService } from '../conversations/rideContactBlockService';
import type { ThreadStore } from './threadStore';
import type { ThreadView } from './threadView';

/**
 * The longest wait for the new reading before the outcome is judged by what the store holds.
 */
const READ_LIMIT_MS = 5_000;
const BLOCK_QUESTION = {
  title: 'Chặn liên hệ?',
  message:
    'Chặn tin nhắn và cuộc gọi trong app trong chuyến này. Chặn tự hết khi chuyến hoàn tất hoặc bị hủy. Chuyến vẫn tiếp tục; bạn có thể gửi yêu cầu hỗ trợ nếu cần.',
  button: { text: 'Chặn', style: 'destructive' },
} as const;
const UNBLOCK_QUESTION = {
  title: 'Bỏ chặn liên hệ?',
  message: 'Cho phép liên hệ lại trong chuyến này. Nếu người kia vẫn chặn bạn, liên hệ vẫn bị chặn.',
  button: { text: 'Bỏ chặn', style: 'default' },
} as const;

const tell = (title: string, message: string) => showAlert(title, message, { buttons: [{ text: 'Đóng' }] });

/** The actions of the header's menu. `readAnew` finds out whether a request without an answer was carried out. */
export function useChatThreadActions(thread: ThreadStore, readAnew: () => Promise<void>) {
  // Two separate guards: a report and a block may run side by side, but not two reports.
  const reports = useOneRequest(thread, readAnew);
  const blocks = useOneRequest(thread, readAnew);

  const report = () => {
    const { conversationId, reportedAt } = thread.getState();
    if (!conversationId || reportedAt || reports.isRunning()) return;
    const send = () =>
      reports.run({
        request: async () => {
          const answer = await chatService.reportConversation(conversationId);
          // Changes the newest view, so messages that came during the request are kept.
          thread.change((view) => ({ ...view, reportedAt: answer.reportedAt }));
        },
        isDone: (view) => view.reportedAt !== null,
        onDone: () => tell('Đã báo cáo', 'Admin sẽ xem lại hội thoại này.'),
        onFailure: (text) => tell('Không báo cáo được', text),
        notDone: 'Chưa gửi được báo cáo.',
      });
    showAlert('Báo cáo hội thoại', 'Gửi bản ghi chat này cho admin xem xét?', {
      buttons: [
        { text: 'Huỷ', style: 'cancel' },
        { text: 'Báo cáo', style: 'destructive', onPress: send },
      ],
    });
  };

  const toggleBlock = () => {
    const { conversationId, canSend, parties, contactBlock } = thread.getState();
    if (!conversationId || !canSend || !parties || blocks.isRunning()) return;
    // Fixed before the question, so that question, request and `isDone` agree even if an event
    // changes the block meanwhile. With `blockedByMe` false, the user is asked about blocking,
    // true is sent, and success means that `blockedByMe` is true.
    const blocked = !contactBlock.blockedByMe;
    const send = () =>
      blocks.run({
        request: async () => {
          const answer = await rideContactBlockService.setBlocked(conversationId, blocked);
          // An event may have changed the block during the request, so the answer is weighed
          // against the current one instead of replacing it.
          thread.change((view) => ({ ...view, contactBlock: newerContactBlock(view.contactBlock, answer) }));
        },
        isDone: (view) => view.contactBlock.blockedByMe === blocked,
        onFailure: (text) => tell('Không cập nhật được', text),
        notDone: blocked ? 'Chưa chặn được liên hệ.' : 'Chưa bỏ chặn được liên hệ.',
      });
    const { title, message, button } = blocked ? BLOCK_QUESTION : UNBLOCK_QUESTION;
    showAlert(title, message, {
      buttons: [
        { text: 'Huỷ', style: 'cancel' },
        { ...button, onPress: send },
      ],
    });
  };

  return { reporting: reports.busy, report, blockBusy: blocks.busy, toggleBlock };
}

interface ThreadChange {
  request(): Promise<void>;
  /**
   * Asked only after a failure, so `request` and the events must bring their results into the
   * store.
   */
  isDone(view: ThreadView): boolean;
  onDone?(): void;
  onFailure(text: string): void;
  /**
   * Shown if the request was lost. Users who feel harassed must not believe that a contact is blocked when it is not.
   */
  notDone: string;
}

/** Tells the outcome on whichever screen the user is by then, but only in the same session. */
function useOneRequest(thread: ThreadStore, readAnew: () => Promise<void>) {
  // The guard itself; `busy` is only for display and lags until the next render.
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);

  const run = async ({ request, isDone, onDone, onFailure, notDone }: ThreadChange) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    // Taken before the request, so that a change of account during it is noticed.
    const isSameSession = captureApiAuthSession();
    try {
      await request();
      if (isSameSession()) onDone?.();
    } catch (error) {
      // The request may have been carried out.
      if (isSameSession() && isOutcomeUnknown(error)) await resolveWithin(readAnew(), READ_LIMIT_MS, null);
      // Checked again, because the session may have changed during the reading.
      if (!isSameSession()) return;
      // If a report was stored but its answer was lost, the reading brings `reportedAt`, and the
      // user is told of success instead of a failure.
      if (isDone(thread.getState())) onDone?.();
      else if (isApiConnectionError(error)) onFailure(`${notDone} Vui lòng kiểm tra mạng rồi thử lại.`);
      else onFailure(error instanceof ChatRequestError ? error.message : extractApiError(error, 'Thử lại sau.'));
    } finally {
      // Also runs after the early return above; otherwise the action would stay locked.
      isRunning.current = false;
      setBusy(false);
    }
  };

  return { busy, isRunning: () => isRunning.current, run };
}
