import { serverDate, serverNow } from '@/core/api/serverClock';
import { formatClock, formatWeekday } from '@/core/text/format';

/** How soon and how far ahead a pickup may be booked. Days and hours are those of the phone's time zone. */
export interface SchedulePolicy {
  minLeadMinutes: number;
  maxLeadDays: number;
}

export const MIN_LEAD_MINUTES = 30;
export const MAX_LEAD_DAYS = 7;
export const DEFAULT_SCHEDULE_POLICY: SchedulePolicy = { minLeadMinutes: MIN_LEAD_MINUTES, maxLeadDays: MAX_LEAD_DAYS };

export const SCHEDULE_SLOT_MINUTES = 30;

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;
const DAY_MINUTES = 1_440;
const DISPATCH_LEAD_MS = 30 * MINUTE_MS;

export const CUSTOM_SCHEDULE_LABEL = 'Chọn ngày giờ';

const inMinutes = (minutes: number) => () => new Date(serverNow() + minutes * MINUTE_MS);

export const SCHEDULE_PRESETS: readonly { label: string; pickupAt: () => Date }[] = [
  { label: '30 phút nữa', pickupAt: inMinutes(30) },
  { label: '1 giờ nữa', pickupAt: inMinutes(60) },
  { label: '2 giờ nữa', pickupAt: inMinutes(120) },
  { label: 'Sáng mai 7:00', pickupAt: () => atMinuteOf(addDays(serverDate(), 1), 7 * 60) },
];

/** Replaces fields that are missing or not valid by their defaults. */
export function normalizeSchedulePolicy(policy: unknown): SchedulePolicy {
  const { minLeadMinutes, maxLeadDays } = (policy ?? {}) as Partial<Record<keyof SchedulePolicy, unknown>>;
  return {
    minLeadMinutes: wholeNumberWithin(minLeadMinutes, 0, 10_000) ?? MIN_LEAD_MINUTES,
    maxLeadDays: wholeNumberWithin(maxLeadDays, 1, 365) ?? MAX_LEAD_DAYS,
  };
}

function wholeNumberWithin(value: unknown, least: number, most: number): number | null {
  return typeof value === 'number' && value >= least && value <= most ? Math.floor(value) : null;
}

export const minScheduleAt = (now = serverDate(), policy: unknown = DEFAULT_SCHEDULE_POLICY): Date =>
  new Date(now.getTime() + normalizeSchedulePolicy(policy).minLeadMinutes * MINUTE_MS);

export const maxScheduleAt = (now = serverDate(), policy: unknown = DEFAULT_SCHEDULE_POLICY): Date =>
  new Date(now.getTime() + normalizeSchedulePolicy(policy).maxLeadDays * DAY_MS);

export const isValidScheduleDate = (
  date: Date,
  now = serverDate(),
  policy: unknown = DEFAULT_SCHEDULE_POLICY,
): boolean => minScheduleAt(now, policy) <= date && date <= maxScheduleAt(now, policy);

/** When the search for a scheduled ride's driver begins. */
export const scheduledDispatchStartAt = (pickupAt: Date): Date => new Date(pickupAt.getTime() - DISPATCH_LEAD_MS);

export interface ScheduleDay {
  /** The midnight with which the day begins. */
  date: Date;
  label: string;
  key: string;
}

/** The days that a chooser offers, today first. A day may have no slot left. */
export function buildScheduleDays(now = serverDate(), policy: unknown = DEFAULT_SCHEDULE_POLICY): ScheduleDay[] {
  const lastDay = atMinuteOf(maxScheduleAt(now, policy), 0);
  const days = Array.from({ length: normalizeSchedulePolicy(policy).maxLeadDays + 1 }, (_, index) =>
    atMinuteOf(addDays(now, index), 0),
  );
  return days
    .filter((date) => date <= lastDay)
    .map((date, index) => ({ date, label: dayLabel(date, index), key: date.toISOString().slice(0, 10) }));
}

function dayLabel(date: Date, index: number): string {
  if (index < 2) return index === 0 ? 'Hôm nay' : 'Ngày mai';
  return formatWeekday(date);
}

export interface ScheduleSlot {
  hour: number;
  minute: number;
  label: string;
  at: Date;
}

/** The times of a day at which a pickup may be booked. */
export function buildScheduleTimeSlots(
  day: Date,
  now = serverDate(),
  policy: unknown = DEFAULT_SCHEDULE_POLICY,
): ScheduleSlot[] {
  const slots = Array.from({ length: DAY_MINUTES / SCHEDULE_SLOT_MINUTES }, (_, index) => {
    const minuteOfDay = index * SCHEDULE_SLOT_MINUTES;
    const hour = Math.floor(minuteOfDay / 60);
    const minute = minuteOfDay % 60;
    const at = atMinuteOf(day, minuteOfDay);
    return { hour, minute, label: formatClock(at), at };
  });
  return slots.filter(({ at }) => isValidScheduleDate(at, now, policy));
}

/** The time nearest to `date` that lies on the grid and may be booked. */
export function clampScheduleDate(
  date: Date,
  now = serverDate(),
  stepMinutes = SCHEDULE_SLOT_MINUTES,
  policy: unknown = DEFAULT_SCHEDULE_POLICY,
): Date {
  const earliest = minScheduleAt(now, policy);
  const latest = maxScheduleAt(now, policy);
  const nearest = toStep(withoutSeconds(date), stepMinutes, Math.round);
  const late = nearest < earliest ? toStep(earliest, stepMinutes, Math.ceil) : nearest;
  return late > latest ? toStep(latest, stepMinutes, Math.floor) : late;
}

function toStep(date: Date, stepMinutes: number, round: (steps: number) => number): Date {
  // The seconds count when rounding up: 10:30:20 is later than 10:30.
  const seconds = date.getSeconds() + date.getMilliseconds() / 1_000;
  const minuteOfDay = date.getHours() * 60 + date.getMinutes() + seconds / 60;
  return atMinuteOf(date, round(minuteOfDay / stepMinutes) * stepMinutes);
}

const withoutSeconds = (date: Date) => new Date(new Date(date).setSeconds(0, 0));

const addDays = (date: Date, days: number) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

const atMinuteOf = (day: Date, minuteOfDay: number) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minuteOfDay);
