import { vietnamClock, vietnamDateKey } from '@/core/text/vietnamDay';
import type { DeliveryOrder } from './deliveryRecords';

/** "08:05 02/03" in Vietnam. Empty if the text is not a time. */
export function deliveryDeadlineLabel(time: string | null): string {
  const clock = vietnamClock(time ?? '');
  if (!time || !clock) return '';
  const [, month, day] = vietnamDateKey(Date.parse(time)).split('-');
  return `${clock} ${day}/${month}`;
}

/** By when the parcel is picked up or delivered. */
export function deliveryDeadlineSummary({ serviceLevel, deliveryDueAt, pickupDueAt }: DeliveryOrder): string {
  if (serviceLevel !== 'FOUR_HOUR') return 'Tìm tài xế và giao theo tuyến dự kiến.';
  if (deliveryDueAt) return `Hạn giao ${deliveryDeadlineLabel(deliveryDueAt)}`;
  return `Hạn lấy ${deliveryDeadlineLabel(pickupDueAt)} · Giao trong 4 giờ từ khi nhận hàng.`;
}
