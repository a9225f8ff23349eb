import type { SupportStatus } from './supportRecords';

/** What the page of a ticket says and offers, depending on the status. */
interface TicketSteps {
  label?: string;
  canReply: boolean;
  /** The user can say whether the result has solved the problem. */
  canConfirm: boolean;
  canRate: boolean;
  canClose: boolean;
}

const OPEN = { canReply: true, canConfirm: false, canRate: false, canClose: true };

const STEPS: Record<SupportStatus, TicketSteps> = {
  RECEIVED: { label: 'Đã gửi', ...OPEN },
  IN_PROGRESS: { label: 'Đang được hỗ trợ', ...OPEN },
  NEEDS_INFO: { label: 'Cần bạn phản hồi', ...OPEN },
  RESOLVED: { label: 'Đã có kết quả', canReply: true, canConfirm: true, canRate: true, canClose: false },
  CLOSED: { label: 'Đã kết thúc', canReply: false, canConfirm: false, canRate: true, canClose: false },
};

/** A ticket with an unknown status counts as open, because a newer server may have more of them. */
export const ticketSteps = (status: SupportStatus): TicketSteps => STEPS[status] ?? OPEN;
