import { requireRecord, rowsIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { isRecord, list, number, type Readers, record, requiredText } from '@/core/api/readFields';
import type { VietnamDay } from '@/core/text/vietnamDay';

/** One page of a driver's earnings of one day, with the sums of today and of this week. */
export interface DriverEarningsPage {
  /** The first day of the shown week. */
  from: string;
  today: VietnamDay;
  /** The day of these entries. */
  date: VietnamDay;
  page: number;
  totalPages: number;
  todayVnd?: number | null;
  weekVnd?: number | null;
  /** The days of the shown week, Monday first. */
  days: { date: VietnamDay }[];
  entries: EarningsEntry[];
}

export interface EarningsEntry {
  id: string;
  kind: string;
  occurredAt: string;
  /** Negative for penalties and other deductions. */
  amountVnd?: number | null;
}

const readDay = (row: unknown) =>
  isRecord(row) && typeof row.date === 'string' && !Number.isNaN(Date.parse(row.date)) ? { date: row.date } : null;

const ENTRY: Readers<EarningsEntry> = {
  id: requiredText,
  kind: requiredText,
  occurredAt: requiredText,
  amountVnd: number,
};

const fromOne = (value: unknown) => Math.max(1, Number(value) || 1);

const PAGE: Readers<DriverEarningsPage> = {
  from: requiredText,
  today: requiredText,
  date: requiredText,
  page: fromOne,
  totalPages: fromOne,
  todayVnd: number,
  weekVnd: number,
  days: (value) => rowsIn(value, readDay),
  entries: (value) => list(record(ENTRY))(value) ?? [],
};

export const driverEarningsService = {
  /** Without a `date`, the server returns the earnings of today. */
  async list({ date, page }: { date?: VietnamDay; page: number }, signal: AbortSignal): Promise<DriverEarningsPage> {
    const params = { date, page, basis: 'EVENT_DATE' };
    const { data } = await apiClient.get<unknown>('/drivers/me/earnings', { params, signal });
    return requireRecord(data, record(PAGE), 'date', 'entries');
  },
};
