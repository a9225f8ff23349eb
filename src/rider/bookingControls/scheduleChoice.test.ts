/*
 * Checks which day and slot `scheduleChoice` picks for a wanted time, a present time and the
 * limits. Dates are in local time, like the labels they are compared with.
 */
import { expect, test } from '@jest/globals';
import { DEFAULT_SCHEDULE_POLICY } from '@/rides/schedule/schedulePolicy';
import { scheduleChoice } from './scheduleChoice';

/** Monday, 2 March 2026, on the phone's clock. */
const at = (time: string, day = 2) => new Date(`2026-03-0${day}T${time}:00`);

// With 30 minutes' lead, 10:10 gives 10:40 and so the 11:00 slot; 23:45 gives 00:15, which is
// 00:30 on the next day.
test.each([
  ['the earliest', '10:10', null, 'Hôm nay', '11:00'],
  ['just before midnight', '23:45', null, 'Ngày mai', '00:30'],
  ['a time that may be booked', '10:10', at('14:10'), 'Hôm nay', '14:00'],
  ['a time that has become too early', '10:10', at('10:30'), 'Hôm nay', '11:00'],
  ['a day that is too far ahead', '10:10', new Date('2026-03-20T08:00:00'), 'Thứ 2, 09/03', '10:00'],
])('%s', (_name, now, wanted, day, slot) => {
  const choice = scheduleChoice(wanted, at(now), DEFAULT_SCHEDULE_POLICY);
  // Eight days are today and the seven that may be booked ahead.
  expect([choice.day.label, choice.slot?.label, choice.days.length]).toEqual([day, slot, 8]);
});

test('with limits that allow no time, no slot is chosen', () => {
  // 10,000 minutes are almost seven days, far beyond the one day allowed, so both days stay listed
  // but empty.
  const { days, slot } = scheduleChoice(null, at('10:10'), { minLeadMinutes: 10_000, maxLeadDays: 1 });
  expect([days.map(({ slots }) => slots.length), slot]).toEqual([[0, 0], null]);
});
