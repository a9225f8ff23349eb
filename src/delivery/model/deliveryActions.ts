/*
 * Works out from an order what the driver does next, whether the fee is taken in cash with it, and
 * how to word both. deliveryPrimaryAction looks at the status and the fee but not at the
 * cash-on-delivery money; the reason to wait comes separately from deliveryPrimaryBlockReason,
 * which needs the chosen action. Nothing here changes the order.
 */
import type { DeliveryOrder } from './deliveryRecords';
import type { DeliveryAction } from './deliveryRequests';

/** The driver's next step with a parcel. */
export interface DeliveryPrimaryAction {
  action: DeliveryAction;
  label: string;
  /** The driver takes the fee in cash with this step. */
  collectsFee: boolean;
}

/**
 * A refunded fee is not taken a second time, and a waived one not at all.
 */
export const deliveryCanCollectFee = ({ cashCollectedAt, cashRefundedAt, business }: DeliveryOrder): boolean =>
  !cashCollectedAt && !cashRefundedAt && !business?.freightWaiver;

const AFTER_PICKUP = ['PICKED_UP', 'ARRIVED_DROPOFF', 'DELIVERED', 'RETURNED'];

/** Whether the driver may still record the sender's fee, which was due at the pickup. */
export const deliveryCanRecordSenderFee = (order: DeliveryOrder): boolean =>
  order.cod !== null &&
  order.feePayer === 'SENDER' &&
  deliveryCanCollectFee(order) &&
  AFTER_PICKUP.includes(order.status);

export function deliveryPrimaryAction(order: DeliveryOrder): DeliveryPrimaryAction | null {
  const canCollect = deliveryCanCollectFee(order);
  switch (order.status) {
    case 'ACCEPTED':
      return { action: 'ARRIVE_PICKUP', label: 'Đã đến lấy hàng', collectsFee: false };
    case 'ARRIVED_PICKUP':
      return { action: 'PICKUP', label: 'Đã nhận hàng', collectsFee: canCollect && order.feePayer === 'SENDER' };
    case 'PICKED_UP':
      return { action: 'ARRIVE_DROPOFF', label: 'Đã đến điểm giao', collectsFee: false };
    case 'ARRIVED_DROPOFF':
      return {
        action: 'DELIVER',
        label: 'Đã bàn giao hàng',
        collectsFee: canCollect && order.feePayer === 'RECIPIENT',
      };
    case 'RETURNING':
      return { action: 'CONFIRM_RETURN', label: 'Đã trả hàng cho người gửi', collectsFee: false };
    // The parcel is delivered, so what can be left is a fee not yet taken, whoever was to pay it.
    case 'DELIVERED':
      return canCollect ? { action: 'CONFIRM_FEE', label: 'Đã thu đủ cước', collectsFee: true } : null;
    default:
      return null;
  }
}

/**
 * The label of CONFIRM_FEE already speaks of the fee, so the addition would say it twice.
 */
export const deliveryPrimaryTitle = ({ action, label, collectsFee }: DeliveryPrimaryAction): string =>
  collectsFee && action !== 'CONFIRM_FEE' ? `${label} và thu cước` : label;

/** Why a step has to wait for money. Null if it does not. */
export function deliveryPrimaryBlockReason({ cod }: DeliveryOrder, action: DeliveryAction): string | null {
  if (!cod) return null;
  // Comes before the sums are compared, and holds up every action, even one without money.
  if (cod.pending) {
    return 'Tiền đang chờ xác nhận. Nếu đã trao/nhận, không thực hiện lại; chọn Hỗ trợ khi chưa rõ.';
  }
  if (action === 'PICKUP' && cod.advancedVnd < cod.amountVnd) {
    return 'Chưa ghi nhận ứng đủ tiền hàng. Kiểm tra bước ứng tiền; nếu đã nhận hàng, chọn Hỗ trợ.';
  }
  // Refunds count against what was collected: 500,000 collected and 50,000 refunded leave 450,000,
  // too little for goods worth 500,000.
  if (action === 'DELIVER' && cod.collectedVnd - cod.refundedVnd < cod.amountVnd) {
    return 'Chưa ghi nhận thu đủ tiền hàng. Nếu đã bàn giao, chọn Hỗ trợ để ghi nhận đúng thực tế.';
  }
  return null;
}

export function deliveryFeeState({ business, cashRefundedAt, cashCollectedAt }: DeliveryOrder): string {
  // The order decides when several apply: a waiver hides a refund, and a refund hides the
  // collection.
  if (business?.freightWaiver) return 'Đã miễn cước · Không thu lại';
  if (cashRefundedAt) return 'Đã hoàn cước';
  return cashCollectedAt ? 'Đã thu cước' : 'Chưa xác nhận thu cước';
}
