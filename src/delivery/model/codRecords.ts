import { isTrue, requiredText } from '@/core/api/readFields';
import { name, orNull, readableRows, record, time, whole } from './strictReaders';

/** A handover of money between the driver and the sender (ADVANCE, RECOVER) or the recipient (COLLECT, REFUND). */
export type CodStepKind = 'ADVANCE' | 'COLLECT' | 'RECOVER' | 'REFUND';

export type CodMoneyState =
  'PENDING_CONFIRMATION' | 'NEEDS_SUPPORT' | 'AWAITING_ADVANCE' | 'PARTIAL_ADVANCE' | 'RECOVERED' | 'AWAITING_RECOVERY';

/** What is still to be paid and taken at each point. */
export type CodInstructions = ReturnType<typeof readCodInstructions>;
export const readCodInstructions = record({
  pickup: record({ paySenderVnd: whole }),
  dropoff: record({ collectCodVnd: whole, collectFeeVnd: whole, totalVnd: whole }),
  return: record({ recoverFromSenderVnd: whole, refundRecipientVnd: whole }),
});

/** One step with money: prepared first, then confirmed with a photo, or cancelled. */
export type CodIntent = ReturnType<typeof readCodIntent>;
export const readCodIntent = record({
  id: name,
  kind: name<CodStepKind>,
  amountVnd: whole,
  /** What really changed hands, once that is certain. */
  recordedAmountVnd: orNull(whole),
  /** In lower case. */
  actorRole: name,
  actorId: name,
  /** Anything else: it was closed in another way. */
  state: name<'PREPARED' | 'CONFIRMED'>,
  /** A text that is no time counts as passed. */
  expiresAt: requiredText,
  createdAt: requiredText,
});

/** A photo. INCIDENT: for a report. */
export type CodEvidence = ReturnType<typeof readCodEvidence>;
export const readCodEvidence = record({
  id: name,
  kind: requiredText<CodStepKind | 'INCIDENT'>,
  actorRole: requiredText,
  createdAt: requiredText,
  /** The photo was deleted then. */
  redactedAt: orNull(requiredText),
});

/** One line of the ledger. */
export type CodEntry = ReturnType<typeof readCodEntry>;
const readCodEntry = record({
  id: name,
  kind: name<CodStepKind>,
  amountVnd: whole,
  createdAt: time,
  /** The earlier entry that this one takes back. */
  reversesId: orNull(name),
});

/** An operator found that another amount had changed hands than was prepared. */
export type CodActualResolution = ReturnType<typeof readCodActualResolution>;
const readCodActualResolution = record({
  intentId: name,
  plannedAmountVnd: whole,
  actualAmountVnd: whole,
  createdAt: time,
});

/**
 * The money of a cash-on-delivery order, in whole dong. The driver advances the value of the goods to the sender, and
 * collects it from the recipient; when the parcel comes back, both go the other way.
 */
export type CodState = ReturnType<typeof readCodState>;
export const readCodState = record({
  /** The agreed value of the goods. */
  amountVnd: whole,
  advancedVnd: whole,
  collectedVnd: whole,
  refundedVnd: whole,
  /** Advanced, and not back with the driver yet. */
  outstandingVnd: whole,
  /** A newer server may know more of them. */
  state: requiredText<CodMoneyState>,
  /** Grows with every change of the money. A step names the version that it was decided on. */
  version: whole,
  /** An operator has to look into this money. */
  issueOpen: isTrue,
  /** Reports of what went wrong are taken. */
  exceptionsReady: isTrue,
  /** The one step that is prepared, and neither confirmed nor cancelled. */
  pending: orNull(readCodIntent),
  instructions: readCodInstructions,
  entries: readableRows(readCodEntry),
  evidence: readableRows(readCodEvidence),
  actualResolutions: readableRows(readCodActualResolution),
});

/** The cash with which a driver advances the value of goods. */
export type CodDriverState = ReturnType<typeof readCodDriverState>;
export const readCodDriverState = record({
  /** The driver may take such orders. */
  eligible: isTrue,
  /** The driver's own switch. */
  enabled: isTrue,
  /** What the driver says to have. */
  cashBudgetVnd: whole,
  /** Held for orders that the driver has taken. */
  reservedVnd: whole,
  availableCashVnd: whole,
  /** Advanced, and not back yet. */
  outstandingVnd: whole,
  /** An operator looks into the driver's money; no new orders meanwhile. */
  issueOpen: isTrue,
});
