import { expect, jest, test } from '@jest/globals';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import type { DriverEarningsPage } from './driverEarningsService';
import { createEarningsPageCache } from './earningsPageCache';

const answer = (date: string, more: Partial<DriverEarningsPage> = {}): DriverEarningsPage => ({
  from: '2031-03-02',
  today: vietnamDateKey(),
  date,
  page: 1,
  totalPages: 1,
  days: [],
  entries: [],
  ...more,
});

const noonOf = (day: string) => jest.useFakeTimers({ now: Date.parse(`${day}T12:00:00+07:00`) });

test('a day is kept for 20 seconds, but never beyond midnight in Vietnam', () => {
  noonOf('2031-03-04');
  const cache = createEarningsPageCache();
  cache.keep(answer('2031-03-04'));
  jest.advanceTimersByTime(19_000);
  expect([cache.get()?.date, cache.get('2031-03-04')?.date]).toEqual(['2031-03-04', '2031-03-04']);
  jest.advanceTimersByTime(1_000);
  expect(cache.get()).toBeNull();

  jest.advanceTimersByTime(12 * 3_600_000 - 30_000); // 10 seconds before midnight
  cache.keep(answer('2031-03-04'));
  jest.advanceTimersByTime(9_000);
  expect(cache.get()).not.toBeNull();
  jest.advanceTimersByTime(1_000);
  expect(cache.get()).toBeNull();
});

test('at most seven days are kept, and all are dropped when a new day begins in Vietnam', () => {
  noonOf('2031-03-08');
  const cache = createEarningsPageCache();
  const days = Array.from({ length: 8 }, (_, index) => `2031-03-0${index + 1}`);
  for (const date of days.slice(0, 7)) cache.keep(answer(date));
  cache.keep(answer(days[0])); // Keeping a day again does not make it the newest.
  cache.keep(answer(days[7]));
  const kept = () => days.filter((date) => cache.get(date));
  expect(kept()).toEqual(days.slice(1));

  cache.keep(answer(days[2], { page: 2 }));
  expect(cache.get(days[2])?.page).toBe(1);
  cache.keep(answer(days[4], { today: '2031-03-09' }));
  expect(kept()).toEqual([days[4]]);
});
