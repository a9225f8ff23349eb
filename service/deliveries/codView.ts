// The money of an order as the apps get it.
import type { CodState } from '@/delivery/model/codRecords';
import { evidenceOf } from './codEvidence.ts';
import { balanceOf, type Goods, instructionsFor, pendingOf, stateOf } from './codLedger.ts';
import { type Order, owesFee } from './order.ts';

/** The part of the order on which its open amounts depend. */
export const goodsOf = (order: Order): Goods => ({
  status: order.status,
  recipientFeeVnd: order.feePayer === 'RECIPIENT' && owesFee(order) ? order.feeVnd : 0,
});

export function codFor(order: Order): CodState | null {
  const { id, cod } = order;
  if (!cod) return null;
  const { advancedVnd, collectedVnd, refundedVnd, outstandingVnd } = balanceOf(cod);
  return {
    amountVnd: cod.amountVnd,
    advancedVnd,
    collectedVnd,
    refundedVnd,
    outstandingVnd,
    state: stateOf(cod, order),
    version: cod.version,
    issueOpen: cod.issueOpen,
    exceptionsReady: true,
    pending: pendingOf(cod),
    instructions: instructionsFor(cod, goodsOf(order)),
    entries: cod.entries,
    evidence: evidenceOf(id),
    actualResolutions: cod.actualResolutions,
  };
}
