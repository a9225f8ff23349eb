/*
 * Writes pickup and arrival times, and the time left until a pickup, as Vietnamese text. The long
 * and the compact form both ask `nearDay` whether a date can be named by a word, and the arrival
 * and pickup labels put their own words before the long form.
 */
import { serverDate } from '@/core/api/serverClock';
import { formatClock, formatDayMonth, formatShortDayMonth } from '@/core/text/format';

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;

/**
 * Compares calendar days in local time. A day that has passed gives null too, so it is written as
 * a date.
 */
function nearDay(date: Date, now: Date): 'today' | 'tomorrow' | null {
  if (date.toDateString() === now.toDateString()) return 'today';
  return date.toDateString() === new Date(now.getTime() + DAY_MS).toDateString() ? 'tomorrow' : null;
}

/** "07:30 hôm nay", "07:30 ngày mai", "07:30 05/02". */
export function formatScheduledTime(date: Date, now = serverDate()): string {
  const day = nearDay(date, now);
  if (day) return `${formatClock(date)} ${day === 'today' ? 'hôm nay' : 'ngày mai'}`;
  return `${formatClock(date)} ${formatDayMonth(date)}`;
}

/** "07:30", "07:30 mai", "07:30 5/2". */
export function formatScheduledTimeCompact(date: Date, now = serverDate()): string {
  const day = nearDay(date, now);
  if (day) return day === 'today' ? formatClock(date) : `${formatClock(date)} mai`;
  return `${formatClock(date)} ${formatShortDayMonth(date)}`;
}

export function formatUntilScheduled(target: Date, now = serverDate()): string {
  const remainingMs = target.getTime() - now.getTime();
  if (remainingMs <= 0) return 'Đến giờ đón';
  // Rounded up, so that one remaining second still reads as 1 minute and never as 0.
  const minutes = Math.ceil(remainingMs / MINUTE_MS);
  if (minutes < 60) return `Còn ${minutes} phút`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return minutes % 60 ? `Còn ${hours} giờ ${minutes % 60} phút` : `Còn ${hours} giờ`;
  const days = Math.floor(hours / 24);
  // Minutes no longer appear here: 1,559 minutes are 25 whole hours, written as 1 day 1 hour.
  return hours % 24 ? `Còn ${days} ngày ${hours % 24} giờ` : `Còn ${days} ngày`;
}

/** When a vehicle arrives that needs this many minutes, by the phone's clock; "" if it has arrived. */
export function formatEstimatedArrivalLabel(
  minutes: number,
  target?: 'pickup' | 'destination',
  now = new Date(),
): string {
  // Written as a negation so that NaN is caught as well; `minutes <= 0` would let it through.
  if (!(minutes > 0)) return '';
  // The space belongs to the place, so that no double space remains when there is no target.
  const place = target && (target === 'pickup' ? 'điểm đón ' : 'điểm đến ');
  const arrivalAt = new Date(now.getTime() + minutes * MINUTE_MS);
  return `Dự kiến đến ${place ?? ''}lúc ${formatScheduledTime(arrivalAt, now)}`;
}

/**
 * Without `now`, undefined is passed on and `formatScheduledTime` uses the server's time.
 */
export const formatScheduledArrivalLabel = (date: Date, now?: Date): string =>
  `Dự kiến đến điểm đón lúc ${formatScheduledTime(date, now)}`;

export const formatScheduledPickupLabel = (date: Date, now?: Date): string =>
  `Đặt trước · Đón lúc ${formatScheduledTime(date, now)}`;
