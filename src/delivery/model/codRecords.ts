import type { Time } from '@/rides/record/ride';

/** A handover of money between the driver and the sender (ADVANCE, RECOVER) or the recipient (COLLECT, REFUND). */
export type CodStepKind = 'ADVANCE' | 'COLLECT' | 'RECOVER' | 'REFUND';

export type CodMoneyState =
  'PENDING_CONFIRMATION' | 'NEEDS_SUPPORT' | 'AWAITING_ADVANCE' | 'PARTIAL_ADVANCE' | 'RECOVERED' | 'AWAITING_RECOVERY';

/**
 * The money of a cash-on-delivery order, in whole dong. The driver advances the value of the goods to the sender, and
 * collects it from the recipient; when the parcel comes back, both go the other way.
 */
export interface CodState {
  /** The agreed value of the goods. */
  amountVnd: number;
  advancedVnd: number;
  collectedVnd: number;
  refundedVnd: number;
  /** Advanced, and not back with the driver yet. */
  outstandingVnd: number;
  /** A newer server may know more of them. */
  state: CodMoneyState;
  /** Grows with every change of the money. A step names the version that it was decided on. */
  version: number;
  /** An operator has to look into this money. */
  issueOpen: boolean;
  /** Reports of what went wrong are taken. */
  exceptionsReady: boolean;
  /** The one step that is prepared, and neither confirmed nor cancelled. */
  pending: CodIntent | null;
  instructions: CodInstructions;
  entries: CodEntry[];
  evidence: CodEvidence[];
  actualResolutions: CodActualResolution[];
}

/** What is still to be paid and taken at each point. */
export interface CodInstructions {
  pickup: { paySenderVnd: number };
  dropoff: { collectCodVnd: number; collectFeeVnd: number; totalVnd: number };
  return: { recoverFromSenderVnd: number; refundRecipientVnd: number };
}

/** One step with money: prepared first, then confirmed with a photo, or cancelled. */
export interface CodIntent {
  id: string;
  kind: CodStepKind;
  amountVnd: number;
  /** What really changed hands, once that is certain. */
  recordedAmountVnd: number | null;
  /** In lower case. */
  actorRole: string;
  actorId: string;
  /** Anything else: it was closed in another way. */
  state: 'PREPARED' | 'CONFIRMED';
  expiresAt: Time;
  createdAt: Time;
}

/** One line of the ledger. */
export interface CodEntry {
  id: string;
  kind: CodStepKind;
  amountVnd: number;
  createdAt: Time;
  /** The earlier entry that this one takes back. */
  reversesId: string | null;
}

/** A photo. INCIDENT: for a report. */
export interface CodEvidence {
  id: string;
  kind: CodStepKind | 'INCIDENT';
  actorRole: string;
  createdAt: Time;
  /** The photo was deleted then. */
  redactedAt: Time | null;
}

/** An operator found that another amount had changed hands than was prepared. */
export interface CodActualResolution {
  intentId: string;
  plannedAmountVnd: number;
  actualAmountVnd: number;
  createdAt: Time;
}
