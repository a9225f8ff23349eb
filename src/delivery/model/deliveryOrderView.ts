import { type DeliveryPrimaryAction, deliveryPrimaryAction, deliveryPrimaryBlockReason } from './deliveryActions';
import type { DeliveryOrder, DeliveryRun, DeliveryStopKind } from './deliveryRecords';
import { deliveryIsOpen, deliveryPointForStatus } from './deliveryStatus';
import { openRunOrders } from './deliveryStops';

/** What the page of one order offers its user now. */
export interface DeliveryOrderView {
  /** The driver's run has come to this order: they may carry it a step further. */
  isAtCurrentStop: boolean;
  /** Where the driver has to go with it, as far as the run is known. */
  stop: DeliveryStopKind | null;
  /** Why a driver has no step with an open order: another one comes first, or the run of this moment is not known. */
  waitsFor: 'turn' | 'run' | null;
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

/** An older run still tells where to go while the order is at the same stop, or has the driver to itself. */
const staysAtStop = ({ status }: DeliveryOrder, run: DeliveryRun): boolean =>
  run.currentStop?.kind === deliveryPointForStatus(status) || openRunOrders(run).length === 1;

/** Only a run that is as new as the order can tell. */
const isOthersTurn = ({ id, runVersion }: DeliveryOrder, run: DeliveryRun | null): boolean =>
  Boolean(run?.currentStop) && run?.currentStop?.orderId !== id && (run?.version ?? 0) >= (runVersion ?? 0);
