// Controls that play an operator who looks into the money of a delivery.
import { z } from 'zod';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { changeOrder } from './changing.ts';
import { hasCod, moneyChanged } from './codChanging.ts';
import { redact } from './codEvidence.ts';
import { review, reviewed } from './codReports.ts';
import { reverseEntry, settleStep } from './codSteps.ts';
import type { Order } from './order.ts';

const operator = { as: z.literal('operator') };

export const moneySteps = [
  /** Closes the pending step with what really changed hands. */
  z.strictObject({ ...operator, step: z.literal('settle'), actualAmountVnd: vnd.min(0) }),
  /** Takes back an entry for money that never changed hands. */
  z.strictObject({ ...operator, step: z.literal('reverse'), entryId: z.string() }),
  z.strictObject({ ...operator, step: z.literal('closeIssue') }),
  z.strictObject({ ...operator, step: z.literal('review'), reportId: z.string(), ...reviewed }),
  z.strictObject({ ...operator, step: z.literal('redact'), evidenceId: z.string() }),
] as const;
export type MoneyStep = z.infer<(typeof moneySteps)[number]>;

const STEPS: string[] = moneySteps.map(({ shape }) => shape.step.value);

export const isMoneyStep = (body: { as: string; step: string }): body is MoneyStep =>
  body.as === 'operator' && STEPS.includes(body.step);

export function playMoney(order: Order, body: MoneyStep) {
  if (body.step === 'closeIssue') return closeIssue(order);
  if (!hasCod(order)) refuse(409, 'This delivery is without cash on delivery.');
  switch (body.step) {
    case 'settle':
      return settleStep(order, body.actualAmountVnd);
    case 'reverse':
      return reverseEntry(order, body.entryId);
    case 'review':
      return review(order, body);
    case 'redact':
      return redact(order.id, body.evidenceId);
  }
}

function closeIssue(order: Order) {
  const note = 'Đã đối soát xong';
  if (!hasCod(order)) return changeOrder(order, { issueOpen: false }, note);
  order.cod.issueOpen = false;
  moneyChanged(order, note, { issueOpen: false });
}
