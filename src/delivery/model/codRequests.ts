import type { CodStepKind } from './codRecords';
import type { DeliveryOrder } from './deliveryRecords';

/** Prepares a step with money. */
export interface CodIntentRequest {
  kind: CodStepKind;
  amountVnd: number;
  /** The amount is not what remains open for this step. */
  exception: boolean;
  /** Needed for a part of the amount, and for a refund. */
  reason: string;
  /** The versions that the driver saw. */
  expectedVersion: number;
  expectedCodVersion: number;
  expectedRunVersion?: number;
  /** The same for every repetition: the server prepares the step once. */
  key: string;
}

/** The cash with which a driver advances the value of goods. */
export interface CodDriverState {
  /** The driver may take such orders. */
  eligible: boolean;
  /** The driver's own switch. */
  enabled: boolean;
  /** What the driver says to have. */
  cashBudgetVnd: number;
  /** Held for orders that the driver has taken. */
  reservedVnd: number;
  availableCashVnd: number;
  /** Advanced, and not back yet. */
  outstandingVnd: number;
  /** An operator looks into the driver's money; no new orders meanwhile. */
  issueOpen: boolean;
}

/** Orders whose money is not settled. */
export interface CodCasePage {
  items: DeliveryOrder[];
  nextCursor: string | null;
}
