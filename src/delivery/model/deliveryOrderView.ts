import { type DeliveryPrimaryAction, deliveryPrimaryAction, deliveryPrimaryBlockReason } from './deliveryActions';
import type { DeliveryOrder, DeliveryRun, DeliveryStopKind } from './deliveryRecords';
import { deliveryPointForStatus } from './deliveryStatus';

/** What the page of one order offers its user now. */
export interface DeliveryOrderView {
  /** The driver's run has come to this order: they may carry it a step further. */
  isAtCurrentStop: boolean;
  /** Where the driver works then. */
  stop: DeliveryStopKind | null;
  /** The driver's next step, and why it has to wait. */
  step: DeliveryPrimaryAction | null;
  blockReason: string | null;
  canHandleMoney: boolean;
  canCancel: boolean;
  /** The driver may hand the parcel over although the money is unclear. */
  canHandOverUnpaid: boolean;
  /** The way to support comes first: something is wrong already, or the driver cannot go on. */
  isSupportUrgent: boolean;
}

const BEFORE_PICKUP = ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'];
const AT_A_DOOR = ['ARRIVED_PICKUP', 'ARRIVED_DROPOFF', 'RETURNING'];
const MONEY_MAY_FOLLOW = ['DELIVERED', 'RETURNED', 'CANCELLED'];

/** `run`: the driver's. A rider has none. */
export function deliveryOrderView(order: DeliveryOrder, run: DeliveryRun | null, isDriver: boolean): DeliveryOrderView {
  const { status, cod } = order;
  // Order and run come by themselves. Only when both tell of the same state they say what is next.
  const isAtCurrentStop = isDriver && run?.currentStop?.orderId === order.id && run.version === order.runVersion;
  const canStep = isAtCurrentStop || (isDriver && status === 'DELIVERED');
  const step = canStep ? deliveryPrimaryAction(order) : null;
  const blockReason = step && deliveryPrimaryBlockReason(order, step.action);
  return {
    isAtCurrentStop,
    stop: isAtCurrentStop ? deliveryPointForStatus(status) : null,
    step,
    blockReason,
    canHandleMoney: isAtCurrentStop || MONEY_MAY_FOLLOW.includes(status),
    canCancel: BEFORE_PICKUP.includes(status) && !cod?.advancedVnd && !cod?.pending,
    canHandOverUnpaid: isAtCurrentStop && cod !== null && AT_A_DOOR.includes(status),
    isSupportUrgent: order.issueOpen || blockReason !== null,
  };
}
