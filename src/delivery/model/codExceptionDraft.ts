/*
 * Holds a problem report as typed text, checks it field by field, and turns it into the request
 * for the server. codExceptionFieldErrors gives the messages by field; codExceptionInput runs the
 * same check again, so a draft with an error never becomes a request. Both read amounts through
 * amountIn, which keeps check and conversion in agreement.
 */
import type {
  CodExceptionCategory,
  CodExceptionHandover,
  CodExceptionInput,
  CodExceptionParty,
} from './codExceptionRecords';
import type { CodStepKind } from './codRecords';
import { parseVndInput } from './vndInput';

/** A report while it is written. Amounts are texts, as typed. */
export interface CodExceptionDraft {
  category: CodExceptionCategory;
  moneyStep: CodStepKind | null;
  principal: string;
  freight: string;
  extra: string;
  counterparty: CodExceptionParty;
  handover: CodExceptionHandover;
  reason: string;
  evidenceIds: string[];
}

export const blankCodExceptionDraft = (): CodExceptionDraft => ({
  category: 'MONEY_UNCERTAIN',
  moneyStep: null,
  principal: '',
  freight: '',
  extra: '',
  counterparty: 'UNKNOWN',
  handover: 'UNKNOWN',
  reason: '',
  evidenceIds: [],
});

const AMOUNT_NAMES = { principal: 'Tiền COD', freight: 'Cước', extra: 'Chênh lệch / ngoài đơn' } as const;

export const MOST_PHOTOS = 5;
const MAX_VND = 2_000_000_000;

type CodExceptionFieldErrors = Partial<Record<keyof CodExceptionDraft, string>>;

export function codExceptionFieldErrors(draft: CodExceptionDraft): CodExceptionFieldErrors {
  // The order of the checks matters: codExceptionInput throws the message that was entered here
  // first, so the reason comes before photos, and photos before amounts.
  const errors: CodExceptionFieldErrors = {};
  if (draft.reason.trim().length < 3) errors.reason = 'Mô tả diễn biến thực tế ít nhất 3 ký tự.';
  // Repeated ids count too: five different photos with one listed twice make six and are refused.
  if (draft.evidenceIds.length > MOST_PHOTOS) errors.evidenceIds = `Mỗi báo cáo đính kèm tối đa ${MOST_PHOTOS} ảnh.`;
  for (const field of ['principal', 'freight', 'extra'] as const) {
    // A blank amount is allowed and is sent as null, for unknown, whereas "0" is sent as zero.
    const isUnknown = !draft[field].trim();
    if (!isUnknown && amountIn(draft[field]) === null) {
      errors[field] = `${AMOUNT_NAMES[field]} phải là số nguyên VND hợp lệ.`;
    }
  }
  return errors;
}

const amountIn = (text: string) => parseVndInput(text, true, MAX_VND);

/** The report to be sent. Throws the first error if the draft has any. */
export function codExceptionInput(draft: CodExceptionDraft, key: string): CodExceptionInput {
  const [error] = Object.values(codExceptionFieldErrors(draft));
  if (error) throw new Error(error);
  const { category, moneyStep, counterparty, handover } = draft;
  return {
    key,
    category,
    moneyStep,
    counterparty,
    handover,
    principalVnd: amountIn(draft.principal),
    freightVnd: amountIn(draft.freight),
    extraVnd: amountIn(draft.extra),
    reason: draft.reason.trim(),
    evidenceIds: [...new Set(draft.evidenceIds)].sort(), // sorted, so that the same photos always make the same report
  };
}
