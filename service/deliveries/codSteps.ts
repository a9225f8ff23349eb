// Money that changes hands on the way of a parcel: prepared first, then confirmed with a photo, or cancelled.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { uuid, vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { deliveryCalls, typedText } from './calls.ts';
import { type CodOrder, codOrderOf, moneyChanged } from './codChanging.ts';
import { isProofOf } from './codEvidence.ts';
import { book, type Intent, openFor, pendingOf } from './codLedger.ts';
import { goodsOf } from './codView.ts';
import { checkVersions } from './commands.ts';
import { orderFor } from './orderView.ts';

const LASTS_MS = 15 * 60_000;

const LABELS = {
  ADVANCE: 'Ứng cho người gửi',
  COLLECT: 'Thu tiền hàng của người nhận',
  RECOVER: 'Thu hồi tiền ứng từ người gửi',
  REFUND: 'Hoàn tiền hàng cho người nhận',
} as const satisfies Record<Intent['kind'], string>;

const version = z.int().positive();
const reason = typedText(3, 300);

const preparation = z.strictObject({
  kind: z.enum(['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND']),
  amountVnd: vnd.positive(),
  exception: z.boolean(),
  reason: typedText(0, 300),
  expectedVersion: version,
  expectedCodVersion: version,
  expectedRunVersion: version.optional(),
  key: uuid,
});
type Preparation = z.infer<typeof preparation>;

export const codSteps: Resource = {
  routes(routes) {
    const { driver } = deliveryCalls(routes);

    driver.post('/deliveries/:id/cod/intents', { body: preparation }, ({ account, params, body, request }) => {
      const order = codOrderOf(account, params.id);
      const known = order.cod.intents.get(body.key);
      if (known && (known.kind !== body.kind || known.amountVnd !== body.amountVnd)) {
        refuseFaulty(request, 'A changed step needs a new key.');
      }
      if (known) return { intent: known, order: orderFor(order) };

      const openVnd = checkCanBePrepared(order, body);
      const fault = faultOf(body, openVnd);
      if (fault) refuseFaulty(request, fault);
      const intent = prepare(order, account, body);
      return { intent, order: orderFor(order) };
    });

    driver.get('/deliveries/:id/cod/intents/by-key/:key', {}, ({ account, params }) => {
      const { intents } = codOrderOf(account, params.id).cod;
      return intents.get(params.key) ?? refuse(404, 'Không tìm thấy bước tiền.');
    });

    driver.get('/deliveries/:id/cod/intents/:intentId', {}, ({ account, params }) =>
      intentOf(codOrderOf(account, params.id), params.intentId),
    );

    driver.post(
      '/deliveries/:id/cod/intents/:intentId/confirm',
      { body: z.strictObject({ evidenceId: uuid }) },
      ({ account, params, body }) => {
        const order = codOrderOf(account, params.id);
        const intent = intentOf(order, params.intentId);
        if (intent.state !== 'CONFIRMED') {
          checkCanBeClosed(intent, account);
          if (!isProofOf(order.id, intent, body.evidenceId)) refuse(409, 'Chụp chứng từ cho đúng lần trao tiền này.');
          closeStep(order, intent, 'CONFIRMED', intent.amountVnd);
        }
        return orderFor(order);
      },
    );

    driver.post(
      '/deliveries/:id/cod/intents/:intentId/cancel',
      { body: z.strictObject({ moneyNotExchanged: z.literal(true), reason }) },
      ({ account, params, body }) => {
        const order = codOrderOf(account, params.id);
        const intent = intentOf(order, params.intentId);
        if (intent.state !== 'CANCELLED') {
          checkCanBeClosed(intent, account);
          closeStep(order, intent, 'CANCELLED', null, body.reason);
        }
        return orderFor(order);
      },
    );
  },
};

/** Refuses what was decided on an earlier state of the order or its money; the answer is how much is open. */
function checkCanBePrepared(order: CodOrder, wanted: Preparation) {
  const { cod } = order;
  checkVersions(order, wanted);
  if (wanted.expectedCodVersion !== cod.version) refuse(409, 'Tiền hàng vừa thay đổi. Vui lòng kiểm tra lại.');
  if (pendingOf(cod)) refuse(409, 'Một bước tiền đang chờ xác nhận. Không trao tiền lần nữa.');
  const openVnd = openFor(wanted.kind, cod, goodsOf(order));
  if (openVnd === 0) refuse(409, 'Hiện không còn khoản nào cần trao hoặc nhận ở bước này.');
  if (wanted.amountVnd > openVnd) refuse(409, `Bước này chỉ còn ${text(openVnd)}.`);
  return openVnd;
}

/** What the schema cannot say. */
function faultOf({ kind, amountVnd, exception, reason }: Preparation, openVnd: number) {
  if (exception !== (amountVnd !== openVnd)) return `exception is wrong: ${openVnd} is open.`;
  if ((exception || kind === 'REFUND') && reason.length < 3) return 'A reason is missing.';
  return null;
}

function prepare(order: CodOrder, driver: Account, { key, kind, amountVnd }: Preparation) {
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
  order.cod.intents.set(key, intent);
  moneyChanged(order, `${LABELS[kind]}: chuẩn bị ${text(amountVnd)}`);
  return intent;
}

function intentOf({ cod }: CodOrder, id: string) {
  const intent = [...cod.intents.values()].find((one) => one.id === id);
  return intent ?? refuse(404, 'Không tìm thấy bước tiền.');
}

/** Refuses to end a step that has ended in another way, and one that only operations can still end. */
function checkCanBeClosed({ state, amountVnd, recordedAmountVnd, actorId, expiresAt }: Intent, driver: Account) {
  if (recordedAmountVnd !== null) {
    refuse(409, `Bước tiền đã được ghi nhận ${text(recordedAmountVnd)}. Số dự kiến là ${text(amountVnd)}.`);
  }
  if (state !== 'PREPARED') refuse(409, 'Bước tiền này đã được hủy. Vui lòng kiểm tra lại.');
  if (actorId !== driver.id) refuse(403, 'Bước tiền này do tài xế khác chuẩn bị.');
  if (Date.parse(expiresAt) <= now()) {
    refuse(409, 'Bước tiền đã quá hạn và đang chờ vận hành đối chiếu. Không trao tiền lần nữa.');
  }
}

/** Ends a step with what changed hands; null: nothing did. */
function closeStep(
  order: CodOrder,
  intent: Intent,
  state: Intent['state'],
  recordedAmountVnd: number | null,
  reason?: string,
) {
  const { kind, amountVnd } = intent;
  Object.assign(intent, { state, recordedAmountVnd });
  if (recordedAmountVnd) book(order.cod, kind, recordedAmountVnd);
  const outcome = recordedAmountVnd ? text(recordedAmountVnd) : `chưa trao ${text(amountVnd)}`;
  moneyChanged(order, `${LABELS[kind]}: ${outcome}${reason ? ` (${reason})` : ''}`);
}

/** An operator has found out what really changed hands at the pending step. */
export function settleStep(order: CodOrder, actualAmountVnd: number) {
  const intent = pendingOf(order.cod) ?? refuse(409, 'No money step is pending.');
  const { id: intentId, amountVnd: plannedAmountVnd } = intent;
  order.cod.actualResolutions.push({ intentId, plannedAmountVnd, actualAmountVnd, createdAt: timeText() });
  const state = actualAmountVnd === plannedAmountVnd ? 'CONFIRMED' : actualAmountVnd === 0 ? 'CANCELLED' : 'RESOLVED';
  closeStep(order, intent, state, actualAmountVnd);
}

/** An operator takes back an entry for money that never changed hands. */
export function reverseEntry(order: CodOrder, entryId: string) {
  const { entries } = order.cod;
  const entry = entries.find(({ id, reversesId }) => id === entryId && reversesId === null);
  if (!entry || entries.some(({ reversesId }) => reversesId === entryId))
    refuse(409, 'There is no such entry to reverse.');
  book(order.cod, entry.kind, entry.amountVnd, entry);
  moneyChanged(order, `${LABELS[entry.kind]}: điều chỉnh ${text(entry.amountVnd)}`);
}

const text = (amountVnd: number) => `${amountVnd.toLocaleString('vi-VN')} ₫`;
