import { requiredText } from '@/core/api/readFields';
import type { ListPage } from '@/core/screen/listPages';
import type { CodStepKind } from './codRecords';
import { name, orNull, readableRows, record, whole } from './strictReaders';

// The form offers the choices in the order of these tables.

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

/** What the user states in a report. An amount is null if they do not know it. */
const STATEMENT = {
  category: name<CodExceptionCategory>,
  /** Null if unknown, or if the report is not about money. */
  moneyStep: orNull(name<CodStepKind>),
  counterparty: name<CodExceptionParty>,
  handover: name<CodExceptionHandover>,
  /** The value of the goods, the fee, and other money that was paid. */
  principalVnd: orNull(whole),
  freightVnd: orNull(whole),
  extraVnd: orNull(whole),
  reason: requiredText,
  evidenceIds: readableRows(name),
};

/** A report that the money or the parcel went another way than recorded. */
export type CodException = ReturnType<typeof readCodException>;
export const readCodException = record({
  ...STATEMENT,
  id: name,
  state: name<keyof typeof COD_EXCEPTION_STATE_LABELS>,
  createdAt: requiredText,
  /** "rider" or "driver"; any other value is an operator. */
  actorRole: requiredText,
  reviewNote: requiredText,
  resolution: orNull(name<keyof typeof COD_EXCEPTION_RESOLUTION_LABELS>),
  reviewEvidenceIds: readableRows(name),
});

export interface CodExceptionInput extends Pick<CodException, keyof typeof STATEMENT> {
  /** The same for each repetition, so that the server takes the report once. */
  key: string;
}

export type CodExceptionPage = ListPage<CodException>;
