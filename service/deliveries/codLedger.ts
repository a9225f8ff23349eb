// The money of an order with cash on delivery: what has changed hands, and the amounts that are still open.
import { randomUUID } from 'node:crypto';
import type {
  CodActualResolution,
  CodEntry,
  CodInstructions,
  CodIntent,
  CodMoneyState,
  CodStepKind,
} from '@/delivery/model/codRecords';
import { timeText } from '../base/clock.ts';

/** A money step that the driver has prepared. */
export interface Intent extends Omit<CodIntent, 'state'> {
  /** RESOLVED: an operator found that another amount had changed hands. */
  state: 'PREPARED' | 'CONFIRMED' | 'CANCELLED' | 'RESOLVED';
}

/** The ledger of one order. Everything else about its money is computed from it. */
export interface Ledger {
  amountVnd: number;
  version: number;
  issueOpen: boolean;
  entries: CodEntry[];
  /** By the key of the request, latest last. */
  intents: Map<string, Intent>;
  actualResolutions: CodActualResolution[];
}

/** What the open amounts depend on besides the ledger. */
export interface Goods {
  status: string;
  /** The delivery fee if the recipient still has to pay it, otherwise 0. */
  recipientFeeVnd: number;
}

const BEFORE_PICKUP = ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'];
const ON_THE_WAY_BACK = ['RETURNING', 'RETURNED'];
const NOT_FOR_RECIPIENT = [...ON_THE_WAY_BACK, 'CANCELLED', 'EXCEPTION_CLOSED'];

export const newLedger = (amountVnd: number): Ledger => ({
  amountVnd,
  version: 1,
  issueOpen: false,
  entries: [],
  intents: new Map(),
  actualResolutions: [],
});

/** The money step that waits for its confirmation. There is one at most. */
export const pendingOf = ({ intents }: Ledger) =>
  [...intents.values()].find((intent): intent is Intent & { state: 'PREPARED' } => intent.state === 'PREPARED') ?? null;

export function book(ledger: Ledger, kind: CodStepKind, amountVnd: number, reverses?: CodEntry) {
  const entry = { id: randomUUID(), kind, amountVnd, createdAt: timeText(), reversesId: reverses?.id ?? null };
  ledger.entries.push(entry);
}

export function balanceOf({ entries }: Pick<Ledger, 'entries'>) {
  const total = (kind: CodStepKind) =>
    entries
      .filter((entry) => entry.kind === kind)
      .reduce((sum, { amountVnd, reversesId }) => sum + (reversesId === null ? amountVnd : -amountVnd), 0);
  const advancedVnd = total('ADVANCE');
  const collectedVnd = total('COLLECT');
  const refundedVnd = total('REFUND');
  const heldOfRecipientVnd = collectedVnd - refundedVnd;
  const heldBySenderVnd = advancedVnd - total('RECOVER');
  return {
    advancedVnd,
    collectedVnd,
    refundedVnd,
    heldOfRecipientVnd,
    heldBySenderVnd,
    outstandingVnd: Math.max(0, heldBySenderVnd - heldOfRecipientVnd),
  };
}

/** What the driver has to pay or collect at each place. */
export function instructionsFor(
  ledger: Pick<Ledger, 'amountVnd' | 'entries'>,
  { status, recipientFeeVnd }: Goods,
): CodInstructions {
  const { amountVnd } = ledger;
  const { advancedVnd, heldOfRecipientVnd, heldBySenderVnd, outstandingVnd } = balanceOf(ledger);
  const toRecoverVnd = Math.max(0, Math.min(outstandingVnd, heldBySenderVnd)); // not what the recipient owes
  const recipientPays = !NOT_FOR_RECIPIENT.includes(status);
  const collectCodVnd = recipientPays ? Math.max(0, amountVnd - heldOfRecipientVnd) : 0;
  const collectFeeVnd = recipientPays ? recipientFeeVnd : 0;
  const comesBack = ON_THE_WAY_BACK.includes(status);
  const tooMuchVnd = status === 'ARRIVED_DROPOFF' ? heldOfRecipientVnd - amountVnd : 0;
  return {
    pickup: { paySenderVnd: BEFORE_PICKUP.includes(status) ? Math.max(0, amountVnd - advancedVnd) : 0 },
    dropoff: { collectCodVnd, collectFeeVnd, totalVnd: collectCodVnd + collectFeeVnd },
    return: {
      recoverFromSenderVnd: comesBack || status === 'CANCELLED' ? toRecoverVnd : 0,
      refundRecipientVnd: Math.max(0, comesBack ? heldOfRecipientVnd : tooMuchVnd),
    },
  };
}

const STEP_PLACES: Record<CodStepKind, string[]> = {
  ADVANCE: ['ARRIVED_PICKUP'],
  COLLECT: ['ARRIVED_DROPOFF', 'DELIVERED'],
  RECOVER: ['RETURNING', 'RETURNED', 'CANCELLED'],
  REFUND: ['ARRIVED_DROPOFF', 'RETURNING', 'RETURNED'],
};

/** The open amount of a money step of this kind; 0 if the step is not possible now. */
export function openFor(kind: CodStepKind, ledger: Ledger, goods: Goods) {
  if (!STEP_PLACES[kind].includes(goods.status)) return 0;
  const { pickup, dropoff, return: back } = instructionsFor(ledger, goods);
  return {
    ADVANCE: pickup.paySenderVnd,
    COLLECT: dropoff.collectCodVnd,
    RECOVER: back.recoverFromSenderVnd,
    REFUND: back.refundRecipientVnd,
  }[kind];
}

export function stateOf(ledger: Ledger, { status }: Pick<Goods, 'status'>): CodMoneyState {
  const { advancedVnd, heldBySenderVnd, outstandingVnd } = balanceOf(ledger);
  // The sender must give this money back, even if the recipient's money covers the advance.
  const isWithSender = ON_THE_WAY_BACK.includes(status) && heldBySenderVnd > 0;
  if (pendingOf(ledger)) return 'PENDING_CONFIRMATION';
  if (ledger.issueOpen) return 'NEEDS_SUPPORT';
  if (advancedVnd === 0) return 'AWAITING_ADVANCE';
  if (outstandingVnd === 0 && !isWithSender) return 'RECOVERED';
  if (advancedVnd < ledger.amountVnd && BEFORE_PICKUP.includes(status)) return 'PARTIAL_ADVANCE';
  return 'AWAITING_RECOVERY';
}

/** Whether any of this money is still unsettled. */
export const needsFollowing = (ledger: Ledger, goods: Goods) =>
  ledger.issueOpen ||
  pendingOf(ledger) !== null ||
  balanceOf(ledger).outstandingVnd > 0 ||
  instructionsFor(ledger, goods).return.refundRecipientVnd > 0;

/**
 * For a closed order: whether the recipient has paid more than they owe, or the sender got less than they are owed.
 * What the driver is owed does not count here: see `outstandingVnd`.
 */
export function owesCustomers(ledger: Ledger, { status }: Pick<Goods, 'status'>) {
  const { heldOfRecipientVnd, heldBySenderVnd } = balanceOf(ledger);
  const priceVnd = status === 'DELIVERED' ? ledger.amountVnd : 0;
  return heldOfRecipientVnd > priceVnd || heldBySenderVnd < priceVnd;
}
