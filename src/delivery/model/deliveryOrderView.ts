import { type DeliveryPrimaryAction, deliveryPrimaryAction, deliveryPrimaryBlockReason } from './deliveryActions';
import type { DeliveryOrder, DeliveryRun, DeliveryStopKind } from './deliveryRecords';
import { deliveryIsOpen, deliveryPointForStatus } from './deliveryStatus';
import { openRunOrders } from './deliveryStops';

/** What the page of one order offers its user now. */
export interface DeliveryOrderView {
  /** This order has the current stop of the driver's run, so the driver may take its next step. */
  isAtCurrentStop: boolean;
  /** Where the driver has to go with this parcel, as far as the run is known. */
  stop: DeliveryStopKind | null;
  /**
   * Why the driver has no next step with an open order: another order comes first ('turn'), or the current run is not
   * known yet ('run').
   */
  waitsFor: 'turn' | 'run' | null;
  /** The driver's next step, and why it has to wait. */
  step: DeliveryPrimaryAction | null;
  blockReason: string | null;
  canHandleMoney: boolean;
  canCancel: boolean;
  /** The driver may hand the parcel over although the money is unclear. */
  canHandOverUnpaid: boolean;
  /** Support is shown high on the page: the order has an issue, or the driver cannot go on. */
  isSupportUrgent: boolean;
}

const BEFORE_PICKUP = ['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'];
const AT_A_DOOR = ['ARRIVED_PICKUP', 'ARRIVED_DROPOFF', 'RETURNING'];
const MONEY_MAY_FOLLOW = ['DELIVERED', 'RETURNED', 'CANCELLED'];

/** `run` is null for riders. */
export function deliveryOrderView(order: DeliveryOrder, run: DeliveryRun | null, isDriver: boolean): DeliveryOrderView {
  const { status, cod } = order;
  // Order and run are read separately. They tell the next step only if both have the same version of the run.
  const isItsTurn = isDriver && run?.currentStop?.orderId === order.id;
  const isAtCurrentStop = isItsTurn && run.version === order.runVersion;
  const canStep = isAtCurrentStop || (isDriver && status === 'DELIVERED');
  const step = canStep ? deliveryPrimaryAction(order) : null;
  const blockReason = step && deliveryPrimaryBlockReason(order, step.action);
  return {
    isAtCurrentStop,
    stop: isAtCurrentStop || (isItsTurn && staysAtStop(order, run)) ? deliveryPointForStatus(status) : null,
    waitsFor:
      !isDriver || isAtCurrentStop || !deliveryIsOpen(status) ? null : isOthersTurn(order, run) ? 'turn' : 'run',
    step,
    blockReason,
    canHandleMoney: isAtCurrentStop || MONEY_MAY_FOLLOW.includes(status),
    canCancel: BEFORE_PICKUP.includes(status) && !cod?.advancedVnd && !cod?.pending,
    canHandOverUnpaid: isAtCurrentStop && cod !== null && AT_A_DOOR.includes(status),
    isSupportUrgent: order.issueOpen || blockReason !== null,
  };
}

/** An outdated run still tells where to go if the order is at the same stop, or if it is the only open one. */
const staysAtStop = ({ status }: DeliveryOrder, run: DeliveryRun): boolean =>
  run.currentStop?.kind === deliveryPointForStatus(status) || openRunOrders(run).length === 1;

/** Whether another order comes first. Only a run that is as new as the order can tell. */
const isOthersTurn = ({ id, runVersion }: DeliveryOrder, run: DeliveryRun | null): boolean =>
  Boolean(run?.currentStop) && run?.currentStop?.orderId !== id && (run?.version ?? 0) >= (runVersion ?? 0);
