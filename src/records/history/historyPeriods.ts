import type { RideHistoryQuery } from '@/rides/record/rideAnswers';

/** Which rides the rider's list shows. */
export type RideHistoryFilter = 'ALL' | 'SCHEDULED_OPEN';

export type RideHistoryPeriod = 'ALL' | 'THIS_MONTH' | 'LAST_MONTH';

/** In the order in which they are offered. */
export const HISTORY_PERIODS: readonly { key: RideHistoryPeriod; label: string }[] = [
  { key: 'ALL', label: 'Tất cả thời gian' },
  { key: 'THIS_MONTH', label: 'Tháng này' },
  { key: 'LAST_MONTH', label: 'Tháng trước' },
];

/** From the first instant of the period until the first one after it, by the phone's calendar. */
export function periodRange(period: RideHistoryPeriod, now = new Date()): Pick<RideHistoryQuery, 'from' | 'to'> {
  if (period === 'ALL') return {};
  const month = now.getMonth() - (period === 'LAST_MONTH' ? 1 : 0);
  const startOf = (monthOfYear: number) => new Date(now.getFullYear(), monthOfYear, 1).toISOString();
  return { from: startOf(month), to: startOf(month + 1) };
}
