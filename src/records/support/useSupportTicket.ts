import { fieldsOf } from '@/core/api/answerFields';
import { extractFormError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { registerOutgoingClearer } from '@/core/api/memoryReadCache';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { createLastingAction, useSharedLastingAction } from '@/core/screen/useLastingAction';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { SupportMessage, SupportTicket } from './supportRecords';
import { supportService } from './supportService';

type Result = SupportTicket | SupportMessage;

const NOT_CONFIRMED = 'Chưa xác nhận được thao tác với yêu cầu hỗ trợ. Bạn hãy mở lại để kiểm tra.';

/**
 * What is being sent to any ticket, by the id of the ticket. A user who leaves and comes back has to see their reply
 * arrive, or they would send it again.
 */
const sending = createLastingAction<string, Result>(() => NOT_CONFIRMED);
registerOutgoingClearer(sending.forget);

/** One ticket, and the user's actions on it, one at a time. */
export function useSupportTicket(ticketId: string) {
  const {
    value: ticket,
    loading,
    error,
    refresh,
    readAgain,
    take,
  } = useServerRecord<SupportTicket>({
    subject: ticketId,
    read: ({ signal }) => supportService.detail(ticketId, signal),
    failure: { title: 'Chưa tải được yêu cầu', text: 'Chưa tải được yêu cầu.' },
    events: { 'notification:new': (event) => fieldsOf(fieldsOf(event).data).supportTicketId === ticketId },
  });

  const { busy, run } = useSharedLastingAction(sending, {
    onDone(result, sentFor) {
      if (sentFor !== ticketId) return;
      if ('status' in result) return take(result);
      if (ticket) take(withMessage(ticket, result));
      void readAgain();
    },
    onFailed(failure, sentFor) {
      const isOfThisOne = sentFor === ticketId;
      const text = isOfThisOne ? extractFormError(failure, 'Chưa thực hiện được. Vui lòng thử lại.') : NOT_CONFIRMED;
      if (text) void showQueuedAlert('Chưa thực hiện được', text, { isCurrent: captureApiAuthSession() });
      void readAgain();
    },
  });

  return {
    ticket,
    loading,
    busy: busy !== null,
    error,
    refresh,
    run: (send: (ticketId: string) => Promise<Result>) => run(ticketId, () => send(ticketId)),
  };
}

/** After a reply, the ticket is in progress until the server says something else. */
function withMessage(ticket: SupportTicket, message: SupportMessage): SupportTicket {
  const messages = ticket.messages ?? [];
  const isKnown = messages.some(({ id }) => id === message.id);
  return isKnown ? ticket : { ...ticket, messages: [...messages, message], status: 'IN_PROGRESS' };
}
