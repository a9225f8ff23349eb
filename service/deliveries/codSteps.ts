// Money steps: prepared first, then confirmed with a photo, cancelled, or settled by an operator.
import { randomUUID } from 'node:crypto';
import type { CodStepKind } from '@/delivery/model/codRecords';
import type { Account } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { type CodOrder, moneyChanged } from './codChanging.ts';
import { isProofOf } from './codEvidence.ts';
import { book, type Intent, openFor, pendingOf } from './codLedger.ts';
import { goodsOf } from './codView.ts';

/** Long, because a driver may have to wait for the sender, and only an operator can end an expired step. */
const LASTS_MS = 12 * 3_600_000;

/** Texts of the order's timeline. */
const LABELS: Record<CodStepKind, string> = {
  ADVANCE: 'Ứng cho người gửi',
  COLLECT: 'Thu tiền hàng của người nhận',
  RECOVER: 'Thu hồi tiền ứng từ người gửi',
  REFUND: 'Hoàn tiền hàng cho người nhận',
};

interface Wanted {
  /** The key of the request. Each key prepares one step. */
  key: string;
  kind: CodStepKind;
  amountVnd: number;
  reason: string;
}

export function prepareStep(order: CodOrder, driver: Account, { key, kind, amountVnd, reason }: Wanted): Intent {
  const { cod } = order;
  if (pendingOf(cod)) refuse(409, 'Một bước tiền đang chờ xác nhận. Không trao tiền lần nữa.');
  const openVnd = openFor(kind, cod, goodsOf(order));
  if (openVnd === 0) refuse(409, 'Hiện không còn khoản nào cần trao hoặc nhận ở bước này.');
  if (amountVnd > openVnd) refuse(409, `Bước này chỉ còn ${text(openVnd)}.`);

  const intent: Intent = {
    id: randomUUID(),
    kind,
    amountVnd,
    recordedAmountVnd: null,
    actorRole: 'driver',
    actorId: driver.id,
    state: 'PREPARED',
    expiresAt: timeText(now() + LASTS_MS),
    createdAt: timeText(),
  };
  cod.intents.set(key, intent);
  tell(order, kind, `chuẩn bị ${text(amountVnd)}`, reason);
  return intent;
}

/** Ends a step whose money has changed hands. It needs a photo. */
export function confirmStep(order: CodOrder, driver: Account, intent: Intent, evidenceId: string) {
  if (intent.state === 'CONFIRMED') return;
  checkCanBeEnded(intent, driver);
  if (!isProofOf(order.id, intent, evidenceId)) refuse(409, 'Chụp chứng từ cho đúng lần trao tiền này.');
  endStep(order, intent, 'CONFIRMED', intent.amountVnd);
}

/** Ends a step without any money. */
export function cancelStep(order: CodOrder, driver: Account, intent: Intent, reason: string) {
  if (intent.state === 'CANCELLED') return;
  checkCanBeEnded(intent, driver);
  endStep(order, intent, 'CANCELLED', null, reason);
}

/** Refuses a step that has already ended in another way, that another driver prepared, or that has expired. */
function checkCanBeEnded({ state, amountVnd, recordedAmountVnd, actorId, expiresAt }: Intent, driver: Account) {
  if (recordedAmountVnd !== null) {
    refuse(409, `Bước tiền đã được ghi nhận ${text(recordedAmountVnd)}. Số dự kiến là ${text(amountVnd)}.`);
  }
  if (state !== 'PREPARED') refuse(409, 'Bước tiền này đã được hủy. Vui lòng kiểm tra lại.');
  if (actorId !== driver.id) refuse(403, 'Bước tiền này do tài xế khác chuẩn bị.');
  if (Date.parse(expiresAt) <= now()) {
    refuse(409, 'Bước tiền đã quá hạn và đang chờ vận hành đối chiếu. Không trao tiền lần nữa.');
  }
}

/** For operators: ends the pending step with the amount that really changed hands. */
export function settleStep(order: CodOrder, actualAmountVnd: number) {
  const intent = pendingOf(order.cod) ?? refuse(409, 'No money step is pending.');
  const { id: intentId, amountVnd: plannedAmountVnd } = intent;
  order.cod.actualResolutions.push({ intentId, plannedAmountVnd, actualAmountVnd, createdAt: timeText() });
  if (actualAmountVnd === plannedAmountVnd) endStep(order, intent, 'CONFIRMED', actualAmountVnd);
  else endStep(order, intent, actualAmountVnd === 0 ? 'CANCELLED' : 'RESOLVED', actualAmountVnd);
}

function endStep(
  order: CodOrder,
  intent: Intent,
  state: Intent['state'],
  recordedAmountVnd: number | null,
  reason?: string,
) {
  const { kind, amountVnd } = intent;
  Object.assign(intent, { state, recordedAmountVnd });
  if (recordedAmountVnd) book(order.cod, kind, recordedAmountVnd);
  tell(order, kind, recordedAmountVnd ? text(recordedAmountVnd) : `chưa trao ${text(amountVnd)}`, reason);
}

/** For operators: adds an entry for money that changed hands without a step. */
export function recordEntry(order: CodOrder, kind: CodStepKind, amountVnd: number) {
  book(order.cod, kind, amountVnd);
  tell(order, kind, text(amountVnd));
}

/** For operators: reverses an entry, because the money never changed hands. */
export function reverseEntry(order: CodOrder, entryId: string) {
  const { entries } = order.cod;
  const entry = entries.find(({ id, reversesId }) => id === entryId && reversesId === null);
  const isReversed = entries.some(({ reversesId }) => reversesId === entryId);
  if (!entry || isReversed) refuse(409, 'There is no such entry to reverse.');
  book(order.cod, entry.kind, entry.amountVnd, entry);
  tell(order, entry.kind, `điều chỉnh ${text(entry.amountVnd)}`);
}

const tell = (order: CodOrder, kind: CodStepKind, what: string, reason?: string) =>
  moneyChanged(order, `${LABELS[kind]}: ${what}${reason ? ` (${reason})` : ''}`);

const text = (amountVnd: number) => `${amountVnd.toLocaleString('vi-VN')} ₫`;
