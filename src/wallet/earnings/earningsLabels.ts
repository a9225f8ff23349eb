import type { VietnamDay } from '@/core/text/vietnamDay';

/** Names of the kinds of entries. An entry of an unknown kind shows only its time and amount. */
export const EARNINGS_ENTRY_LABELS: Partial<Record<string, string>> = {
  RIDE: 'Thu nhập chuyến xe',
  DELIVERY: 'Thu nhập giao hàng',
  CANCEL_PENALTY: 'Phạt huỷ chuyến',
  CANCEL_REFUND: 'Hoàn phạt huỷ',
  CANCEL_COMPENSATION: 'Bù huỷ chuyến',
  SETTLEMENT_REFUND: 'Hoàn khấu trừ chuyến',
};

const WEEKDAYS = ['CN', 'T2', 'T3', 'T4', 'T5', 'T6', 'T7'];

export const weekdayLabel = (date: VietnamDay): string => WEEKDAYS[new Date(date).getUTCDay()];
