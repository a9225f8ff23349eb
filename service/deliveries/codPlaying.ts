// Controls for the money of a delivery: a driver who pays or collects it, and an operator who looks into it.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { accountById } from '../base/accounts.ts';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { storeSeedPicture } from '../base/uploads.ts';
import { changeOrder } from './changing.ts';
import { type CodOrder, hasCod, moneyChanged } from './codChanging.ts';
import { addPhoto, redact } from './codEvidence.ts';
import { openFor, owesCustomers } from './codLedger.ts';
import { review, reviewed } from './codReports.ts';
import { confirmStep, prepareStep, recordEntry, reverseEntry, settleStep } from './codSteps.ts';
import { goodsOf } from './codView.ts';
import { isOpen, type Order } from './order.ts';

const driver = { as: z.literal('driver') };
const operator = { as: z.literal('operator') };
const kind = z.enum(['ADVANCE', 'COLLECT', 'RECOVER', 'REFUND']);

export const moneySteps = [
  /** The whole way of a step, its photo included; without an amount for all that is open. */
  z.strictObject({
    ...driver,
    step: z.literal('pay'),
    kind,
    amountVnd: vnd.positive().optional(),
  }),
  /** Closes the pending step with what really changed hands. */
  z.strictObject({ ...operator, step: z.literal('settle'), actualAmountVnd: vnd.min(0) }),
  /** Takes back an entry for money that never changed hands. */
  z.strictObject({ ...operator, step: z.literal('reverse'), entryId: z.string() }),
  /** Books money that changed hands without a step: a transfer to the recipient, say. */
  z.strictObject({ ...operator, step: z.literal('record'), kind, amountVnd: vnd.positive() }),
  /** Refused while a customer's money is still with somebody else. */
  z.strictObject({ ...operator, step: z.literal('closeIssue') }),
  z.strictObject({ ...operator, step: z.literal('review'), reportId: z.string(), ...reviewed }),
  z.strictObject({ ...operator, step: z.literal('redact'), evidenceId: z.string() }),
] as const;
export type MoneyStep = z.infer<(typeof moneySteps)[number]>;

type Payment = Extract<MoneyStep, { step: 'pay' }>;

const STEPS: string[] = moneySteps.map(({ shape }) => shape.step.value);

export const isMoneyStep = (body: { step: string }): body is MoneyStep => STEPS.includes(body.step);

export function playMoney(order: Order, body: MoneyStep) {
  if (body.step === 'closeIssue') return closeIssue(order);
  if (!hasCod(order)) refuse(409, 'This delivery is without cash on delivery.');
  switch (body.step) {
    case 'pay':
      return pay(order, body);
    case 'settle':
      return settleStep(order, body.actualAmountVnd);
    case 'record':
      return recordEntry(order, body.kind, body.amountVnd);
    case 'reverse':
      return reverseEntry(order, body.entryId);
    case 'review':
      return review(order, body);
    case 'redact':
      return redact(order.id, body.evidenceId);
  }
}

function pay(order: CodOrder, { kind, amountVnd = openFor(kind, order.cod, goodsOf(order)) }: Payment) {
  const driver = order.driverId === null ? null : accountById(order.driverId);
  if (!driver) refuse(409, 'No driver has the order.');
  const intent = prepareStep(order, driver, { key: randomUUID(), kind, amountVnd, reason: '' });
  const photo = addPhoto(order.id, kind, 'driver', storeSeedPicture('deliveries', 'meeting-point.jpg'));
  confirmStep(order, driver, intent, photo.id);
}

function closeIssue(order: Order) {
  const note = 'Đã đối soát xong';
  if (!hasCod(order)) return changeOrder(order, { issueOpen: false }, note);
  if (!isOpen(order) && owesCustomers(order.cod, order)) refuse(409, "Somebody else still has a customer's money.");
  order.cod.issueOpen = false;
  moneyChanged(order, note, { issueOpen: false });
}
