/*
 * Runs the support page of one parcel: it reads earlier tickets in pages, holds the draft of a new
 * one and sends it. A press on send goes through `sending.alone`, which lets one task run at a
 * time, then the length check, then `sendTicket`. The ticket comes back through the callback given
 * to `useQuestionSending`, which adds it to the list. Drafts are kept at module level by parcel
 * id, so they do not depend on the component's own state.
 */
import { useState } from 'react';
import { extractServerText } from '@/core/api/apiErrors';
import { lastingRequest } from '@/core/network/lastingRequest';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { usePagedList } from '@/core/screen/usePagedList';
import { showAlert } from '@/platform/alert';
import { formatRideCode } from '@/rides/record/rideCode';
import { createDrafts } from '../support/drafts';
import { isTooShortDescription } from '../support/supportForm';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';
import { useQuestionSending } from './useQuestionSending';

export const DELIVERY_TOPICS = [
  { category: 'PAYMENT', subject: 'Thanh toán và cước' },
  { category: 'TRIP', subject: 'Lấy, giao hoặc hoàn hàng' },
  { category: 'SAFETY', subject: 'An toàn giao hàng' },
] as const;

interface Draft {
  topic: (typeof DELIVERY_TOPICS)[number];
  description: string;
}

const drafts = createDrafts<Draft>({ topic: DELIVERY_TOPICS[0], description: '' });

const TOO_SHORT = 'Nhập nội dung ít nhất 10 ký tự.';

/** The earlier tickets about one parcel, and the form for a new one. */
export function useDeliverySupport(deliveryId: string) {
  const list = usePagedList({
    subject: deliveryId,
    async readPage(cursor, { signal }) {
      const { tickets, nextCursor } = await supportService.listDelivery(deliveryId, cursor, signal);
      return { items: tickets, nextCursor };
    },
    failureText: 'Chưa tải được hỗ trợ.',
  });
  // This also runs for a ticket that was sent before the user left the page and arrives after they
  // have come back.
  const sending = useQuestionSending(deliveryId, (ticket) => {
    list.add(ticket);
    showAlert('Đã gửi hỗ trợ');
  });
  const draft = drafts.useDraft(deliveryId);
  const [attempted, setAttempted] = useState(false);
  const [failure, setFailure] = useState('');

  const send = () =>
    sending.alone(async (isCurrent) => {
      const isTooShort = isTooShortDescription(draft.description);
      // A check that passes sets this back to false. Otherwise the description emptied by
      // `sendTicket` would at once show up as too short.
      setAttempted(isTooShort);
      if (isTooShort) {
        await showQueuedAlert('Kiểm tra yêu cầu hỗ trợ', TOO_SHORT, { isCurrent });
        return;
      }
      setFailure('');
      try {
        const what = `yêu cầu hỗ trợ đơn ${formatRideCode(deliveryId).slice(1)}`;
        await sending.send(isCurrent, what, () => sendTicket(deliveryId, draft));
      } catch (error) {
        // Without a server text, the general sentence is shown. If the user has left,
        // `alertAfterLeaving` reports the failure instead.
        if (isCurrent()) setFailure(extractServerText(error) ?? 'Chưa gửi được hỗ trợ.');
      }
    });

  return {
    ...draft,
    change: (fields: Partial<Draft>) => drafts.change(deliveryId, fields),
    problem: attempted && isTooShortDescription(draft.description) ? TOO_SHORT : undefined,
    isSending: sending.phase === 'sending',
    send,
    list,
    error: failure || list.failure,
  };
}

/** Not aborted when the user leaves the page or the app. */
async function sendTicket(deliveryId: string, draft: Draft): Promise<SupportTicket> {
  const { topic, description } = draft;
  // Spreading the topic puts its `category` and `subject` side by side with the other fields of
  // the form.
  const form = { ...topic, description: description.trim(), deliveryId };
  const ticket = await lastingRequest(() => supportService.createForDelivery(form));
  // The topic stays, because the next question is often about the same.
  drafts.arrived(deliveryId, draft, { topic, description: '' });
  return ticket;
}
