import { formatCurrency } from '@/core/text/format';
import type { CodEvidence, CodIntent, CodState, CodStepKind } from './codRecords';
import { codRemaining } from './codRules';
import { parseVndInput } from './vndInput';

/** What the driver typed for the next step. An empty amount means the whole open amount. */
export interface CodStepTexts {
  amount: string;
  reason: string;
}

interface CodStepInput {
  /** Null if the text is not an amount. */
  amountVnd: number | null;
  /** The amount differs from the open one. */
  isException: boolean;
  errors: { amount?: string; reason?: string };
}

export function codStepInput(kind: CodStepKind, cod: CodState, { amount, reason }: CodStepTexts): CodStepInput {
  const remainingVnd = codRemaining(kind, cod);
  const amountVnd = amount.trim() ? parseVndInput(amount) : remainingVnd;
  const isException = amountVnd !== null && amountVnd !== remainingVnd;
  const needsReason = isException || kind === 'REFUND';

  const errors: CodStepInput['errors'] = {};
  if (amountVnd === null || amountVnd > remainingVnd) {
    errors.amount = `Nhập số tiền hợp lệ, tối đa ${formatCurrency(remainingVnd)}.`;
  }
  if (needsReason && !isCodReason(reason)) {
    errors.reason = 'Nhập lý do ít nhất 3 ký tự khi trao một phần hoặc hoàn tiền.';
  }
  return { amountVnd, isException, errors };
}

export const isCodReason = (text: string): boolean => text.trim().length >= 3;

/**
 * Whether the photo can prove the pending step: the driver took it for this kind of step, after the step was prepared.
 */
export const isCodProof = ({ kind, actorRole, createdAt, redactedAt }: CodEvidence, pending: CodIntent): boolean =>
  !redactedAt && kind === pending.kind && actorRole === 'driver' && createdAt >= pending.createdAt;
