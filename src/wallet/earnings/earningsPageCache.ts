import { serverNow } from '@/core/api/serverClock';
import { endOfVietnamDay, type VietnamDay } from '@/core/text/vietnamDay';
import type { DriverEarningsPage } from './driverEarningsService';

const MOST_DAYS = 7;
const FRESH_MS = 20_000;

/** Keeps the first page of each day that a driver has looked at, so that going back to it needs no request. */
export function createEarningsPageCache() {
  const days = new Map<VietnamDay, { answer: DriverEarningsPage; expiresAt: number }>(); // oldest first
  let today: VietnamDay | null = null;

  return {
    /** Without a date: today's page. */
    get(date = today): DriverEarningsPage | null {
      const known = date && days.get(date);
      return known && known.expiresAt > serverNow() ? known.answer : null;
    },

    keep(answer: DriverEarningsPage): void {
      const [oldest] = days.values();
      const isOutdated = oldest && (oldest.answer.from !== answer.from || oldest.answer.today !== answer.today);
      if (isOutdated) days.clear(); // A new day or week has begun, so the kept sums are wrong.
      today = answer.today;
      if (answer.page !== 1) return;

      const [oldestDay] = days.keys();
      if (days.size >= MOST_DAYS && !days.has(answer.date)) days.delete(oldestDay);
      days.set(answer.date, { answer, expiresAt: Math.min(serverNow() + FRESH_MS, endOfVietnamDay(answer.today)) });
    },

    clear: () => days.clear(),
  };
}
