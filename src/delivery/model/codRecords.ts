import { isTrue, requiredText } from '@/core/api/readFields';
import { name, orNull, readableRows, record, time, whole } from './strictReaders';

/** A handover of money between the driver and the sender (ADVANCE, RECOVER) or the recipient (COLLECT, REFUND). */
export type CodStepKind = 'ADVANCE' | 'COLLECT' | 'RECOVER' | 'REFUND';

export type CodMoneyState =
  'PENDING_CONFIRMATION' | 'NEEDS_SUPPORT' | 'AWAITING_ADVANCE' | 'PARTIAL_ADVANCE' | 'RECOVERED' | 'AWAITING_RECOVERY';

/** What the driver still has to pay or collect at each point. */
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
  /** The amount that really changed hands. Null until that is certain. */
  recordedAmountVnd: orNull(whole),
  /** In lower case. */
  actorRole: name,
  actorId: name,
  /** Any other value: the step was closed in another way. */
  state: name<'PREPARED' | 'CONFIRMED'>,
  /** If this is not a readable time, the step counts as expired. */
  expiresAt: requiredText,
  createdAt: requiredText,
});

/** A photo. INCIDENT is the kind for reports. */
export type CodEvidence = ReturnType<typeof readCodEvidence>;
export const readCodEvidence = record({
  id: name,
  kind: requiredText<CodStepKind | 'INCIDENT'>,
  actorRole: requiredText,
  createdAt: requiredText,
  /** When the photo was deleted. */
  redactedAt: orNull(requiredText),
});

/** One line of the ledger. */
export type CodEntry = ReturnType<typeof readCodEntry>;
const readCodEntry = record({
  id: name,
  kind: name<CodStepKind>,
  amountVnd: whole,
  createdAt: time,
  /** The earlier entry that this one reverses. */
  reversesId: orNull(name),
});

/** An operator has found out how much really changed hands in a step. */
export type CodActualResolution = ReturnType<typeof readCodActualResolution>;
const readCodActualResolution = record({
  intentId: name,
  plannedAmountVnd: whole,
  actualAmountVnd: whole,
  createdAt: time,
});

/**
 * The money of a cash-on-delivery order, in whole dong. The driver advances the value of the goods to the sender, and
 * collects it from the recipient. If the parcel is returned, both payments are reversed.
 */
export type CodState = ReturnType<typeof readCodState>;
export const readCodState = record({
  /** The agreed value of the goods. */
  amountVnd: whole,
  advancedVnd: whole,
  collectedVnd: whole,
  refundedVnd: whole,
  /** Advanced, but not back with the driver yet. */
  outstandingVnd: whole,
  /** A newer server may send other values. */
  state: requiredText<CodMoneyState>,
  /** Rises with every change of the money. A step is sent with the version that the driver saw. */
  version: whole,
  /** An operator has to look into this money. */
  issueOpen: isTrue,
  /** Users can report problems with the money. */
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
  /** The driver may take orders with cash on delivery. */
  eligible: isTrue,
  /** The driver's own switch. */
  enabled: isTrue,
  /** The cash that the driver says they have. */
  cashBudgetVnd: whole,
  /** Held for orders that the driver has taken. */
  reservedVnd: whole,
  availableCashVnd: whole,
  /** Advanced, but not back with the driver yet. */
  outstandingVnd: whole,
  /**
   * An operator is looking into the driver's money. Until that ends, the driver gets no new orders with cash on
   * delivery.
   */
  issueOpen: isTrue,
});
