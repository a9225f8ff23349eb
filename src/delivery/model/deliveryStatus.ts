/*
 * Holds what the app derives from a status alone: its label, its progress, whether the order is
 * still open, and which point concerns the driver. The lookups take plain strings, so a status
 * that is not listed gets a general label, counts as open and has no point.
 */
import type { DeliveryStatus, DeliveryStopKind } from './deliveryRecords';

/** `progress` goes from 0 to 5. */
const STATUSES: Record<DeliveryStatus, { label: string; progress: number }> = {
  SEARCHING: { label: 'Đang tìm tài xế', progress: 0 },
  ACCEPTED: { label: 'Tài xế đang đến lấy hàng', progress: 1 },
  ARRIVED_PICKUP: { label: 'Tài xế đã đến lấy hàng', progress: 2 },
  PICKED_UP: { label: 'Đang giao hàng', progress: 3 },
  ARRIVED_DROPOFF: { label: 'Đã đến điểm giao', progress: 4 },
  DELIVERED: { label: 'Đã giao hàng', progress: 5 },
  RETURNING: { label: 'Đang hoàn hàng', progress: 3 },
  RETURNED: { label: 'Đã hoàn hàng', progress: 5 },
  CANCELLED: { label: 'Đã hủy đơn', progress: 0 },
  EXCEPTION_CLOSED: { label: 'Đã xử lý sự cố hàng', progress: 5 },
};

/** A newer server may send other statuses. */
export const DELIVERY_STATUS: Readonly<Record<string, { label: string; progress: number } | undefined>> = STATUSES;

export const deliveryStatusLabel = (status: string): string => DELIVERY_STATUS[status]?.label ?? 'Đơn đã cập nhật';

export const DELIVERY_LEVEL_LABELS: Readonly<Record<string, string | undefined>> = {
  INSTANT: 'Giao ngay',
  FOUR_HOUR: 'Trong 4 giờ',
};

/**
 * A level that is not listed reads the same as INSTANT.
 */
export const deliveryLevelLabel = (level: string): string => DELIVERY_LEVEL_LABELS[level] ?? 'Giao ngay';

/**
 * Lists the closed statuses rather than the open ones, so that an order with an unfamiliar status
 * does not drop out of the parcels under way.
 */
const CLOSED = ['DELIVERED', 'RETURNED', 'CANCELLED', 'EXCEPTION_CLOSED'];

export const deliveryIsOpen = (status: string): boolean => !CLOSED.includes(status);

/** The point where the driver is, or is going to, in this status. */
export function deliveryPointForStatus(status: string): DeliveryStopKind | null {
  switch (status) {
    case 'ACCEPTED':
    case 'ARRIVED_PICKUP':
      return 'PICKUP';
    case 'PICKED_UP':
    case 'ARRIVED_DROPOFF':
      return 'DROPOFF';
    case 'RETURNING':
      return 'RETURN';
    // SEARCHING ends here although it is open, so a null point does not mean that the order is
    // closed.
    default:
      return null;
  }
}
