/** A calendar day in Vietnam, `YYYY-MM-DD`. */
export type VietnamDay = string;

const UTC_OFFSET_MS = 25_200_000; // UTC+7 all year round

/** The calendar day that an instant falls on in Vietnam, wherever the phone is. */
export function vietnamDateKey(instant: Date | number = Date.now()): VietnamDay {
  return new Date(Number(instant) + UTC_OFFSET_MS).toISOString().slice(0, 10);
}

/** When the next day begins in Vietnam. */
export const endOfVietnamDay = (day: VietnamDay): number => Date.parse(`${day}T00:00:00+07:00`) + 86_400_000;

/** The time of day in Vietnam ("08:05"); empty if `time` is invalid. */
export function vietnamClock(time: string): string {
  const instant = Date.parse(time);
  return Number.isNaN(instant) ? '' : new Date(instant + UTC_OFFSET_MS).toISOString().slice(11, 16);
}

export function vietnamCalendarYear(instant?: Date | number): number {
  return Number(vietnamDateKey(instant).slice(0, 4));
}
