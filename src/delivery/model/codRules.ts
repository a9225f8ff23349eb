import { serverNow } from '@/core/api/serverClock';
import { formatNumber } from '@/core/text/format';
import type { CodActualResolution, CodIntent, CodMoneyState, CodState, CodStepKind } from './codRecords';
import type { DeliveryOrder } from './deliveryRecords';

export const COD_ACTION_LABELS: Readonly<Record<CodStepKind, string>> = {
  ADVANCE: 'Ứng cho người gửi',
  COLLECT: 'Thu COD từ người nhận',
  RECOVER: 'Thu hồi tiền ứng từ người gửi',
  REFUND: 'Hoàn COD cho người nhận',
};

export const COD_ACTION_BUTTONS: Readonly<Record<CodStepKind, string>> = {
  ADVANCE: 'Ứng tiền',
  COLLECT: 'Thu COD',
  RECOVER: 'Thu hồi tiền ứng',
  REFUND: 'Hoàn COD',
};

const STATE_LABELS: Record<CodMoneyState, string> = {
  PENDING_CONFIRMATION: 'Chờ xác nhận thao tác tiền',
  NEEDS_SUPPORT: 'COD cần đối soát',
  AWAITING_ADVANCE: 'Chưa xác nhận ứng tiền',
  PARTIAL_ADVANCE: 'Mới ghi nhận ứng một phần',
  RECOVERED: 'Đã thu hồi đủ tiền ứng',
  AWAITING_RECOVERY: 'Đã ứng, còn chờ thu hồi',
};

/** A newer server may know more states. */
export const COD_STATE_LABELS: Readonly<Record<string, string | undefined>> = STATE_LABELS;

/** What is still open for a step. */
export function codRemaining(kind: CodStepKind, { instructions }: CodState): number {
  switch (kind) {
    case 'ADVANCE':
      return instructions.pickup.paySenderVnd;
    case 'COLLECT':
      return instructions.dropoff.collectCodVnd;
    case 'RECOVER':
      return instructions.return.recoverFromSenderVnd;
    case 'REFUND':
      return instructions.return.refundRecipientVnd;
  }
}

/** In which statuses of the order a step can be taken. */
const STEP_STATUSES: Record<CodStepKind, string[]> = {
  ADVANCE: ['ARRIVED_PICKUP'],
  COLLECT: ['ARRIVED_DROPOFF', 'DELIVERED'],
  RECOVER: ['RETURNING', 'RETURNED', 'CANCELLED'],
  REFUND: ['ARRIVED_DROPOFF', 'RETURNING', 'RETURNED'],
};

/** The steps with money that the driver may begin now. */
export function codActions({ cod, status }: DeliveryOrder): CodStepKind[] {
  if (!cod || cod.pending) return [];
  const kinds = Object.keys(STEP_STATUSES) as CodStepKind[];
  return kinds.filter((kind) => STEP_STATUSES[kind].includes(status) && codRemaining(kind, cod) > 0);
}

/** Whether the driver may confirm or cancel the pending step: it must be their own, and not expired. */
export const codCanConfirmPending = (
  pending: CodIntent | null | undefined,
  driverId: string | null | undefined,
  now = serverNow(),
): boolean =>
  Boolean(pending && driverId) &&
  pending?.actorRole === 'driver' &&
  pending.actorId === driverId &&
  pending.state === 'PREPARED' &&
  Date.parse(pending.expiresAt) > now;

/** Says how much really changed hands in a step, as an operator has found out. */
export const codCorrectionText = (actualVnd: number, preparedVnd: number): string =>
  `Bước tiền đã được xác minh ${formatNumber(actualVnd)}đ. Số dự kiến là ${formatNumber(preparedVnd)}đ.`;

/** The last step that an operator has settled, if its amount differs from the prepared one. */
export function codLatestCorrection({ cod }: DeliveryOrder): CodActualResolution | null {
  if (!cod || cod.pending || cod.actualResolutions.length === 0) return null;
  const last = cod.actualResolutions.reduce((one, other) => (other.createdAt > one.createdAt ? other : one));
  return last.actualAmountVnd === last.plannedAmountVnd ? null : last;
}

/** Whether the driver still has to pay or collect money at the stop where this step was settled. */
export const isCodStillOpenAfter = (settled: CodActualResolution, order: DeliveryOrder): boolean =>
  codActions(order).length > 0 &&
  order.events.some(({ toStatus, createdAt }) => toStatus === order.status && createdAt <= settled.createdAt);

/** What the recipient pays. Before the pickup these are the agreed amounts, afterwards the recorded ones. */
export interface CodRecipientSummary {
  kind: 'AGREED' | 'CONFIRMED';
  codVnd: number;
  feeVnd: number;
  totalVnd: number;
}

export function codRecipientSummary({ cod, status, feePayer, feeVnd }: DeliveryOrder): CodRecipientSummary | null {
  if (!cod) return null;
  switch (status) {
    case 'RETURNING':
    case 'RETURNED':
    case 'CANCELLED':
    case 'EXCEPTION_CLOSED':
      return null;
    case 'SEARCHING':
    case 'ACCEPTED':
    case 'ARRIVED_PICKUP': {
      const fee = feePayer === 'RECIPIENT' ? feeVnd : 0;
      return { kind: 'AGREED', codVnd: cod.amountVnd, feeVnd: fee, totalVnd: cod.amountVnd + fee };
    }
    default: {
      const { collectCodVnd, collectFeeVnd, totalVnd } = cod.instructions.dropoff;
      return { kind: 'CONFIRMED', codVnd: collectCodVnd, feeVnd: collectFeeVnd, totalVnd };
    }
  }
}
