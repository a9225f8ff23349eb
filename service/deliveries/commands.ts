// The commands of riders and drivers. Each key is carried out once, and only if the app has seen the latest version.
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';
import { uuid } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { type Resource, refuseFaulty } from '../base/routes.ts';
import { keep } from '../base/state.ts';
import { deliveryCalls } from './calls.ts';
import { isOpen, type Order, orderOf } from './order.ts';
import { orderFor } from './orderView.ts';
import { findRun } from './run.ts';
import { ACTIONS, carryOut } from './steps.ts';

const version = z.int().positive();
/**
 * The strict object refuses unknown fields. The two cod fields are literals, so each is either
 * left out or has exactly that value.
 */
const command = z.strictObject({
  action: z.enum(ACTIONS),
  cashCollected: z.boolean(),
  reason: z.string().refine((reason) => reason === reason.trim(), 'The reason is sent trimmed.'),
  expectedVersion: version,
  codVersion: z.literal(1).optional(),
  codUnpaidHandover: z.literal(true).optional(),
  expectedRunVersion: version.optional(),
  key: uuid,
});
type Command = z.infer<typeof command>;

/**
 * The steps with which codUnpaidHandover may be sent; faultOf refuses it with the others.
 */
const HANDOVERS: Command['action'][] = ['PICKUP', 'DELIVER', 'CONFIRM_RETURN'];

const state = keep('deliveryCommands', () => ({ done: new Map<string, string>() })); // by account and key

export const deliveryCommands: Resource = {
  routes(routes) {
    const { signedIn } = deliveryCalls(routes);

    signedIn.post('/deliveries/:id/commands', { body: command }, ({ account, params, body, request }) => {
      const key = `${account.id} ${body.key}`;
      // The order's id is part of the content, so a key used again for another order counts as a
      // changed command.
      const content = JSON.stringify([params.id, body]);
      const known = state.done.get(key);
      if (known && known !== content) refuseFaulty(request, 'A changed command needs a new key.');
      const order = orderOf(account, params.id);
      // A repeat gets the order as it is now. This must come before checkVersions, because
      // carrying out the command has usually made its expectedVersion outdated.
      if (known) return orderFor(order);

      const fault = faultOf(account, order, body);
      if (fault) refuseFaulty(request, fault);
      checkVersions(order, body);
      carryOut(order, body);
      // Stored last, so a command that was refused on the way leaves its key unused.
      state.done.set(key, content);
      return orderFor(order);
    });
  },
};

/** Refuses a command if the order has changed since the app read it. For an open order, the same holds for its run. */
export function checkVersions(
  order: Order,
  { expectedVersion, expectedRunVersion }: Pick<Command, 'expectedVersion' | 'expectedRunVersion'>,
) {
  const runVersion = findRun(order.runId)?.version;
  // A closed order skips the run check, so a fee can still be confirmed after the run has moved
  // on. If an open order has no run, runVersion is undefined and a sent version counts as old.
  const isOldRun = expectedRunVersion !== undefined && isOpen(order) && expectedRunVersion !== runVersion;
  if (expectedVersion !== order.version || isOldRun) refuse(409, 'Đơn vừa thay đổi. Vui lòng kiểm tra lại.');
}

/** The rules that the schema cannot express. Returns the one that is broken, or null. */
function faultOf({ role }: Account, { cod, runId, feePayer }: Order, body: Command): string | null {
  const { action, cashCollected, reason, codVersion, codUnpaidHandover, expectedRunVersion } = body;
  const isReport = action === 'REPORT_ISSUE';
  if (role === 'rider' && action !== 'CANCEL' && !isReport) return 'This command is for drivers.';
  // Both sides are booleans, so this catches a missing version as well as one too many: a rider
  // who sends it gives false !== true.
  if ((role === 'driver' && runId !== null) !== (expectedRunVersion !== undefined)) {
    return 'expectedRunVersion comes from drivers, and from all of them.';
  }
  if ((cod !== null) !== (codVersion !== undefined)) return 'codVersion belongs to orders with cash on delivery.';
  if (codUnpaidHandover && !(cod && HANDOVERS.includes(action))) return 'codUnpaidHandover belongs to a handover.';
  if (cod && isReport) return 'Cash on delivery has issues of its own.';
  if ((action === 'CANCEL' || isReport || codUnpaidHandover) && reason.length < 3) return 'A reason is missing.';
  const mayCollect = action === (feePayer === 'SENDER' ? 'PICKUP' : 'DELIVER');
  // CONFIRM_FEE needs the cash. Elsewhere false is accepted, even where the fee is due: DELIVER
  // with a paying recipient may leave it open, but PICKUP with true is refused then.
  if (action === 'CONFIRM_FEE' ? !cashCollected : cashCollected && !mayCollect) {
    return `cashCollected is wrong for ${action}.`;
  }
  return null;
}
