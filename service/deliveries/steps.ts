// The steps of an order, for riders, drivers and tests alike.
import type { DeliveryStatus } from '@/delivery/model/deliveryRecords';
import { now, timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { changeOrder, openMoneyCase } from './changing.ts';
import { balanceOf, pendingOf } from './codLedger.ts';
import { type Order, owesFee } from './order.ts';
import { currentStopOf, findRun } from './run.ts';

/**
 * Equals 14,400,000 ms, the unit in which now() is added to below.
 */
const FOUR_HOURS_MS = 4 * 3600_000;

/** The driver's steps, with the status before and after. */
const STEPS = {
  ARRIVE_PICKUP: { from: 'ACCEPTED', to: 'ARRIVED_PICKUP' },
  PICKUP: { from: 'ARRIVED_PICKUP', to: 'PICKED_UP' },
  ARRIVE_DROPOFF: { from: 'PICKED_UP', to: 'ARRIVED_DROPOFF' },
  DELIVER: { from: 'ARRIVED_DROPOFF', to: 'DELIVERED' },
  CONFIRM_RETURN: { from: 'RETURNING', to: 'RETURNED' },
} as const satisfies Record<string, { from: DeliveryStatus; to: DeliveryStatus }>;
/**
 * CONFIRM_FEE, CANCEL and REPORT_ISSUE have no entry in STEPS, so carryOut must handle them before
 * it calls takeStep.
 */
type StepAction = keyof typeof STEPS;

export const ACTIONS = [
  'ARRIVE_PICKUP',
  'PICKUP',
  'ARRIVE_DROPOFF',
  'DELIVER',
  'CONFIRM_RETURN',
  'CONFIRM_FEE',
  'CANCEL',
  'REPORT_ISSUE',
] as const;

interface Doing {
  action: (typeof ACTIONS)[number];
  /** The driver took the fee in cash. */
  cashCollected: boolean;
  reason: string;
  /** The driver hands over or takes the parcel although its value has not been paid. */
  codUnpaidHandover?: true;
}

/** Carries out a command. Refuses it if the state of the order, its run or its money does not allow it. */
export function carryOut(order: Order, doing: Doing) {
  // The three cases narrow doing.action to the keys of STEPS. An action added to ACTIONS without a
  // case or a step no longer compiles in the default branch.
  switch (doing.action) {
    case 'CANCEL':
      return cancel(order, doing.reason);
    case 'REPORT_ISSUE':
      // An issue can be reported in any other status, even after delivery.
      if (order.status === 'CANCELLED') refuseState();
      return changeOrder(order, { issueOpen: true }, doing.reason);
    case 'CONFIRM_FEE':
      return confirmFee(order);
    default:
      return takeStep(order, { ...doing, action: doing.action });
  }
}

function takeStep(order: Order, doing: Doing & { action: StepAction }) {
  const { action, cashCollected, reason, codUnpaidHandover = false } = doing;
  const { from, to } = STEPS[action];
  // The status must match exactly, so a step sent twice is refused: after PICKUP the order is
  // PICKED_UP, no longer ARRIVED_PICKUP.
  if (order.status !== from) refuseState();
  const run = findRun(order.runId);
  // With two orders in a run, only the one that owns the next open stop may move. A run without
  // open stops refuses as well, while an order without a run skips this check.
  if (run && currentStopOf(run)?.orderId !== order.id) refuse(409, 'Đơn này chưa đến lượt lấy/giao.');
  if (cashCollected && !owesFee(order)) refuse(409, 'Cước của đơn này không còn phải thu.');
  // Comes after the refusals above, so that a step that is not allowed opens no money case.
  if (codUnpaidHandover) openMoneyCase(order);
  else checkGoodsArePaid(order, action);

  // The parcel still counts as delivered when the recipient has not paid the fee, but the order is
  // marked with an open issue.
  const leavesFeeOpen = action === 'DELIVER' && order.feePayer === 'RECIPIENT' && owesFee(order) && !cashCollected;
  // The deadline counts from the pickup, not from the booking: picked up at 10:00, due at 14:00.
  const isDueInFourHours = action === 'PICKUP' && order.serviceLevel === 'FOUR_HOUR';
  changeOrder(
    order,
    {
      status: to,
      issueOpen: order.issueOpen || leavesFeeOpen,
      ...(cashCollected && { cashCollectedAt: timeText() }),
      ...(isDueInFourHours && { deliveryDueAt: timeText(now() + FOUR_HOURS_MS) }),
    },
    reason,
  );
}

/** Refuses to take or hand over a parcel before its value has been paid. */
function checkGoodsArePaid({ cod }: Order, action: StepAction) {
  // Arriving moves no parcel, so the state of the money does not matter yet.
  if (cod === null || action === 'ARRIVE_PICKUP' || action === 'ARRIVE_DROPOFF') return;
  const { advancedVnd, heldOfRecipientVnd } = balanceOf(cod);
  // A pending money step blocks CONFIRM_RETURN too; the two checks of amounts below concern pickup
  // and delivery alone.
  if (pendingOf(cod)) refuse(409, 'Có một bước tiền hàng đang chờ xác nhận.');
  // With goods worth 500,000 and 300,000 advanced, the pickup is refused; exactly 500,000 is
  // enough.
  if (action === 'PICKUP' && advancedVnd < cod.amountVnd) refuse(409, 'Chưa ghi nhận ứng đủ tiền hàng.');
  if (action === 'DELIVER' && heldOfRecipientVnd < cod.amountVnd) refuse(409, 'Chưa ghi nhận thu đủ tiền hàng.');
}

function confirmFee(order: Order) {
  // If the sender pays the fee of an order with goods to be paid, the fee can be confirmed from
  // the pickup on. Otherwise it must wait for DELIVERED.
  const isLateSender = order.cod !== null && order.feePayer === 'SENDER';
  const places: DeliveryStatus[] = isLateSender
    ? ['PICKED_UP', 'ARRIVED_DROPOFF', 'DELIVERED', 'RETURNED']
    : ['DELIVERED'];
  if (!places.includes(order.status)) refuseState();
  if (!owesFee(order)) refuse(409, 'Cước của đơn này không còn phải thu.');
  changeOrder(order, { cashCollectedAt: timeText() }, 'Đã thu cước');
}

function cancel(order: Order, reason: string) {
  // Once the parcel is picked up, it can no longer be cancelled here.
  if (!['SEARCHING', 'ACCEPTED', 'ARRIVED_PICKUP'].includes(order.status)) refuseState();
  // Any advanced amount above zero blocks the cancellation, even if it is less than the value of
  // the goods.
  if (order.cod && (pendingOf(order.cod) || balanceOf(order.cod).advancedVnd > 0)) {
    refuse(409, 'Tiền hàng đã được ứng hoặc đang chờ xác nhận. Vui lòng liên hệ hỗ trợ.');
  }
  changeOrder(order, { status: 'CANCELLED' }, reason);
}

/**
 * The return type never tells the compiler that the code after a call is not reached.
 */
function refuseState(): never {
  refuse(409, 'Trạng thái đơn vừa thay đổi. Vui lòng kiểm tra lại.');
}
