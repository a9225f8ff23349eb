import {
  buildScheduleDays,
  buildScheduleTimeSlots,
  clampScheduleDate,
  minScheduleAt,
  SCHEDULE_SLOT_MINUTES,
  type ScheduleDay,
  type SchedulePolicy,
  type ScheduleSlot,
} from '@/rides/schedule/schedulePolicy';

interface ScheduleChoice {
  days: (ScheduleDay & { slots: ScheduleSlot[] })[];
  day: ScheduleChoice['days'][number];
  /** Null if the day has no time left. */
  slot: ScheduleSlot | null;
}

/**
 * The days and times to choose from, and which of them is chosen: the wanted time, or the nearest that may be booked.
 * If no time is wanted, the earliest.
 */
export function scheduleChoice(wanted: Date | null, now: Date, policy: SchedulePolicy): ScheduleChoice {
  const target = clampScheduleDate(wanted ?? minScheduleAt(now, policy), now, SCHEDULE_SLOT_MINUTES, policy);
  const days = buildScheduleDays(now, policy).map((day) => ({
    ...day,
    slots: buildScheduleTimeSlots(day.date, now, policy),
  }));
  const day =
    days.find(({ date }) => date.toDateString() === target.toDateString()) ??
    days.find(({ slots }) => slots.length > 0) ??
    days[0];
  const slot = day.slots.find(({ at }) => at.getTime() === target.getTime()) ?? day.slots[0] ?? null;
  return { days, day, slot };
}
