import type { ListPage } from '@/core/screen/listPages';
import type { CodStepKind } from './codRecords';
import type { DeliveryOrder } from './deliveryRecords';

/** Prepares a step with money. */
export interface CodIntentRequest {
  kind: CodStepKind;
  amountVnd: number;
  /** The amount differs from what is still open for this step. */
  exception: boolean;
  /** Needed for a part of the open amount, and for a refund. */
  reason: string;
  /** The versions that the driver saw. */
  expectedVersion: number;
  expectedCodVersion: number;
  expectedRunVersion?: number;
  /** The same for each repetition, so that the server prepares the step once. */
  key: string;
}

/** Orders whose money is not settled. */
export type CodCasePage = ListPage<DeliveryOrder>;
