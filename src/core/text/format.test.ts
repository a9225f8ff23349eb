/*
 * Checks how amounts, distances, addresses and times are written for the user, and where a day
 * ends in Vietnam. Missing or unreadable input belongs to the tables, since it must give a dash or
 * an empty text and not an error.
 */
import { expect, test } from '@jest/globals';
import {
  compactMapAddress,
  formatClock,
  formatCurrency,
  formatDateTime,
  formatDayMonth,
  formatDistance,
  formatShortDayMonth,
  formatWeekday,
  shortLocation,
} from './format';
import { vietnamCalendarYear, vietnamDateKey } from './vietnamDay';

const plain = (text: string) => text.replace(/\u00a0/g, ' '); // the locale puts a no-break space before the sign

// Null and an empty text count as zero, whereas undefined, words and infinity are no amount and
// give a dash. Parts of a dong are rounded.
test.each([
  [12_500, '12.500 ₫'],
  ['12500', '12.500 ₫'],
  [12_500.6, '12.501 ₫'],
  [-5_000, '−5.000 ₫'],
  [null, '0 ₫'],
  ['', '0 ₫'],
  [undefined, '—'],
  ['miễn phí', '—'],
  [Number.POSITIVE_INFINITY, '—'],
])('%j dong reads %s', (amount, text) => {
  expect(plain(formatCurrency(amount))).toBe(text);
});

test.each([
  [12, undefined, '12 km'],
  [12, 1, '12,0 km'],
  [2.46, undefined, '2,5 km'],
  [Number.NaN, undefined, '—'],
])('%s km with at least %s decimals reads %s', (km, decimals, text) => {
  expect(formatDistance(km, decimals)).toBe(text);
});

// The address is cut at its first comma, then to the limit. The ellipsis counts towards the limit,
// and no space is left before it.
test.each([
  ['  12 Lê Lợi , Quận 1', undefined, '12 Lê Lợi'],
  ['Bến xe Miền Đông', undefined, 'Bến xe Miền Đông'],
  ['Bến xe Miền Đông', 8, 'Bến xe…'],
  ['Bến xe', 6, 'Bến xe'],
  ['Bến xe', 0, '…'],
  [null, 5, ''],
])('%j within %s characters is "%s"', (address, max, text) => {
  expect(shortLocation(address, max)).toBe(text);
});

// The district is preferred to the ward before it. Without a district, the second part is taken.
test.each([
  ['12 Lê Lợi, Bến Nghé, Quận 1, TP. Hồ Chí Minh', '12 Lê Lợi, Quận 1'],
  ['12 Lê Lợi, Bến Nghé, Sài Gòn', '12 Lê Lợi, Bến Nghé'],
  ['Chợ Bến Thành', 'Chợ Bến Thành'],
  [' , , ', ''],
  [undefined, ''],
])('%j is "%s" on the map', (address, text) => {
  expect(compactMapAddress(address)).toBe(text);
});

test('days and times are written the same on every phone', () => {
  // Built from local time, so the expected texts hold in whatever time zone the test runs. Month 1
  // is February.
  const sunday = new Date(2026, 1, 1, 8, 5);
  const write = (time: string | number | Date) =>
    [formatClock, formatDayMonth, formatShortDayMonth, formatWeekday, formatDateTime].map((format) => format(time));
  expect(write(sunday)).toEqual(['08:05', '01/02', '1/2', 'CN, 01/02', '08:05 01/02/2026']);
  expect(formatWeekday(new Date(2026, 1, 7))).toBe('Thứ 7, 07/02');
  expect(write('no time')).toEqual(['', '', '', '', '']);
});

test('the day changes at midnight in Vietnam, not in London', () => {
  // 17:00 UTC is midnight in Vietnam, seven hours ahead. One millisecond earlier, both day and
  // year are still the old ones.
  const midnight = Date.UTC(2025, 11, 31, 17);
  expect(vietnamDateKey(midnight - 1)).toBe('2025-12-31');
  expect(vietnamDateKey(new Date(midnight))).toBe('2026-01-01');
  expect([vietnamCalendarYear(midnight - 1), vietnamCalendarYear(midnight)]).toEqual([2025, 2026]);
});
