import type { DeliveryOrder, DeliveryStatus } from './deliveryRecords';
import type { DeliveryAction, DeliveryCommand } from './deliveryRequests';

/** A change of an order that its user wants. */
export interface DeliveryWish {
  action: DeliveryAction;
  /** The driver takes the fee in cash with this step. */
  cashCollected?: boolean;
  reason?: string;
  /** The parcel changes hands although the money is unclear. */
  isUnpaidHandover?: boolean;
}

/** The command for an order as its user sees it, without its key. Only drivers name the version of the run. */
export function deliveryCommand(
  { version, runVersion, cod }: DeliveryOrder,
  { action, cashCollected = false, reason = '', isUnpaidHandover = false }: DeliveryWish,
  isDriver: boolean,
): Omit<DeliveryCommand, 'key'> {
  return {
    action,
    cashCollected,
    reason: reason.trim(),
    expectedVersion: version,
    ...(cod && { codVersion: 1 }),
    ...(cod && isUnpaidHandover && { codUnpaidHandover: true }),
    ...(isDriver && runVersion !== null && { expectedRunVersion: runVersion }),
  };
}

const LEADS_TO: Partial<Record<DeliveryAction, DeliveryStatus>> = {
  ARRIVE_PICKUP: 'ARRIVED_PICKUP',
  PICKUP: 'PICKED_UP',
  ARRIVE_DROPOFF: 'ARRIVED_DROPOFF',
  DELIVER: 'DELIVERED',
  CONFIRM_RETURN: 'RETURNED',
  CANCEL: 'CANCELLED',
};

/** Whether `after`, which was read after a failed command, shows that the command was carried out. */
export function isDeliveryCommandDone(
  { action, cashCollected = false, reason = '' }: DeliveryWish,
  before: DeliveryOrder,
  after: DeliveryOrder,
): boolean {
  if (after.id !== before.id || after.version <= before.version) return false;
  if (action === 'REPORT_ISSUE') {
    const known = new Set(before.events.map(({ id }) => id));
    return after.events.some(({ id, note }) => !known.has(id) && note?.trim() === reason.trim());
  }
  const hasFee = !cashCollected || after.cashCollectedAt !== null;
  return hasFee && (action === 'CONFIRM_FEE' || after.status === LEADS_TO[action]);
}
