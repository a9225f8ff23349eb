/** What an entry is called. One of a kind that a newer server made up shows only its time and amount. */
export const EARNINGS_ENTRY_LABELS: Partial<Record<string, string>> = {
  RIDE: 'Thu nhập chuyến xe',
  DELIVERY: 'Thu nhập giao hàng',
  CANCEL_PENALTY: 'Phạt huỷ chuyến',
  CANCEL_REFUND: 'Hoàn phạt huỷ',
  CANCEL_COMPENSATION: 'Bù huỷ chuyến',
  SETTLEMENT_REFUND: 'Hoàn khấu trừ chuyến',
};

/** Monday first. */
export const EARNINGS_WEEKDAY_LABELS = ['T2', 'T3', 'T4', 'T5', 'T6', 'T7', 'CN'];
