import type { Time } from '@/rides/record/ride';
import type { CodStepKind } from './codRecords';

// The keys of each table stand in the order in which the form offers them.

/** What happened. */
export const COD_EXCEPTION_LABELS = {
  MONEY_UNCERTAIN: 'Tiền đã trao/nhận chưa rõ',
  PARTIAL_PAYMENT: 'Chỉ ứng/thu một phần',
  OVERPAYMENT: 'Trao/thu thừa hoặc ngoài đơn',
  GOODS_NOT_HANDED: 'Chưa bàn giao được kiện',
  RETURN_REFUSED: 'Không nhận hoàn / không trả tiền ứng',
  LOST_DAMAGED: 'Hàng mất hoặc hỏng',
  AFTER_DELIVERY_RETURN: 'Yêu cầu sau khi đã giao',
  OTHER: 'Vấn đề khác',
} as const;

export const COD_EXCEPTION_STEP_LABELS: Readonly<Record<CodStepKind, string>> = {
  ADVANCE: 'Ứng người gửi',
  COLLECT: 'Thu người nhận',
  RECOVER: 'Thu hồi từ người gửi',
  REFUND: 'Hoàn người nhận',
};

/** With whom money changed hands. */
export const COD_EXCEPTION_PARTY_LABELS = {
  SENDER: 'Người gửi',
  RECIPIENT: 'Người nhận',
  REPRESENTATIVE: 'Người đại diện',
  UNKNOWN: 'Chưa rõ',
} as const;

/** Whether the parcel changed hands. */
export const COD_EXCEPTION_HANDOVER_LABELS = {
  NOT_HANDED: 'Chưa bàn giao',
  HANDED: 'Đã bàn giao',
  UNKNOWN: 'Chưa rõ',
} as const;

export const COD_EXCEPTION_STATE_LABELS = {
  OPEN: 'Đã báo, chờ xem xét',
  IN_REVIEW: 'Đang đối chiếu',
  CLOSED: 'Đã kết thúc xem xét',
} as const;

export const COD_EXCEPTION_RESOLUTION_LABELS = {
  VERIFIED_RESOLVED: 'Đã xác minh và xử lý báo cáo',
  NO_MONEY_EXCHANGED: 'Xác minh chưa trao tiền',
  DUPLICATE: 'Báo cáo trùng, đã đối chiếu',
} as const;

export type CodExceptionCategory = keyof typeof COD_EXCEPTION_LABELS;
export type CodExceptionParty = keyof typeof COD_EXCEPTION_PARTY_LABELS;
export type CodExceptionHandover = keyof typeof COD_EXCEPTION_HANDOVER_LABELS;

/** What the sender of a report says. Null: the amount is not known. */
interface CodExceptionStatement {
  category: CodExceptionCategory;
  /** Null: not known, or the report is not about money. */
  moneyStep: CodStepKind | null;
  counterparty: CodExceptionParty;
  handover: CodExceptionHandover;
  /** The value of the goods, the fee, and what was paid beside them. */
  principalVnd: number | null;
  freightVnd: number | null;
  extraVnd: number | null;
  reason: string;
  evidenceIds: string[];
}

/** A report that the money or the parcel went another way than recorded. */
export interface CodException extends CodExceptionStatement {
  id: string;
  state: keyof typeof COD_EXCEPTION_STATE_LABELS;
  createdAt: Time;
  /** "rider", "driver"; anybody else is an operator. */
  actorRole: string;
  reviewNote: string;
  resolution: keyof typeof COD_EXCEPTION_RESOLUTION_LABELS | null;
  reviewEvidenceIds: string[];
}

export interface CodExceptionInput extends CodExceptionStatement {
  /** The same for every repetition: the server takes the report once. */
  key: string;
}

export interface CodExceptionPage {
  items: CodException[];
  nextCursor: string | null;
}
