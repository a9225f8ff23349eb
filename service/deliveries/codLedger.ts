// The money of an order with cash on delivery: what changed hands, and every amount that follows from it.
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

/** Money that the driver is about to hand over or to take. */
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
  /** By the key that prepared them, latest last. */
  intents: Map<string, Intent>;
  actualResolutions: CodActualResolution[];
}

/** What the money depends on besides the ledger. */
export interface Goods {
  status: string;
  /** The delivery fee, while the recipient owes it; else 0. */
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

/** The one step that is prepared, and not ended yet. */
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

/** What is still open, at each place. */
export function instructionsFor(
  ledger: Pick<Ledger, 'amountVnd' | 'entries'>,
  { status, recipientFeeVnd }: Goods,
): CodInstructions {
  const { amountVnd } = ledger;
  const { advancedVnd, heldOfRecipientVnd, heldBySenderVnd, outstandingVnd } = balanceOf(ledger);
  const toRecoverVnd = Math.max(0, Math.min(outstandingVnd, heldBySenderVnd)); // a sender never pays for what the recipient got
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

/** How much money a step of this kind may move now. */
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
  const isWithSender = ON_THE_WAY_BACK.includes(status) && heldBySenderVnd > 0; // the recipient's money does not replace it
  if (pendingOf(ledger)) return 'PENDING_CONFIRMATION';
  if (ledger.issueOpen) return 'NEEDS_SUPPORT';
  if (advancedVnd === 0) return 'AWAITING_ADVANCE';
  if (outstandingVnd === 0 && !isWithSender) return 'RECOVERED';
  if (advancedVnd < ledger.amountVnd && BEFORE_PICKUP.includes(status)) return 'PARTIAL_ADVANCE';
  return 'AWAITING_RECOVERY';
}

/** Whether somebody still has to look after this money. */
export const needsFollowing = (ledger: Ledger, goods: Goods) =>
  ledger.issueOpen ||
  pendingOf(ledger) !== null ||
  balanceOf(ledger).outstandingVnd > 0 ||
  instructionsFor(ledger, goods).return.refundRecipientVnd > 0;

/**
 * Whether the recipient has paid more than the parcel they got, or the sender got less than for the one they gave, now that
 * it is at its end. Then somebody else has their money. (What the driver lacks is outstanding.)
 */
export function owesCustomers(ledger: Ledger, { status }: Pick<Goods, 'status'>) {
  const { heldOfRecipientVnd, heldBySenderVnd } = balanceOf(ledger);
  const priceVnd = status === 'DELIVERED' ? ledger.amountVnd : 0;
  return heldOfRecipientVnd > priceVnd || heldBySenderVnd < priceVnd;
}
