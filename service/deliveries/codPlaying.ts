// Controls for the money of a delivery: they play its driver, or an operator.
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
  /** Prepares a money step, adds its photo and confirms it. Without an amount, it is for all that is open. */
  z.strictObject({
    ...driver,
    step: z.literal('pay'),
    kind,
    amountVnd: vnd.positive().optional(),
  }),
  /** Ends the pending step with the amount that really changed hands. */
  z.strictObject({ ...operator, step: z.literal('settle'), actualAmountVnd: vnd.min(0) }),
  /** Reverses an entry, because the money never changed hands. */
  z.strictObject({ ...operator, step: z.literal('reverse'), entryId: z.string() }),
  /** Adds an entry for money that changed hands without a step, such as a transfer to the recipient. */
  z.strictObject({ ...operator, step: z.literal('record'), kind, amountVnd: vnd.positive() }),
  /** Refused if a sender or recipient still has to get money. */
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
