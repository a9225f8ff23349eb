import type { SupportStatus } from './supportRecords';

/** What a ticket's page says of its state, and what the user can do about it. */
interface TicketSteps {
  label?: string;
  canReply: boolean;
  /** The user says whether the result settles it. */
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

/** A newer server may know more states: such a ticket is open. */
export const ticketSteps = (status: SupportStatus): TicketSteps => STEPS[status] ?? OPEN;
