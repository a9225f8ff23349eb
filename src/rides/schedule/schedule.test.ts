/*
 * Checks the rules for booking a pickup ahead and the Vietnamese texts that describe one. Most
 * cases pass `now` explicitly, so they do not depend on the clock; only the presets read it, which
 * is why that test sets fake timers. The expected times are written for Vietnam while the code
 * works in local time, so the tests need to run in that zone. Cases sit close to midnight and the
 * ends of months, where the date arithmetic could slip.
 */
import { afterEach, expect, jest, test } from '@jest/globals';
import {
  buildScheduleDays,
  buildScheduleTimeSlots,
  clampScheduleDate,
  isValidScheduleDate,
  normalizeSchedulePolicy,
  SCHEDULE_PRESETS,
} from './schedulePolicy';
import {
  formatEstimatedArrivalLabel,
  formatScheduledPickupLabel,
  formatScheduledTime,
  formatScheduledTimeCompact,
  formatUntilScheduled,
} from './scheduleTexts';

/** A time in Vietnam, the time zone of the tests. */
const at = (time: string) => new Date(`${time.length > 16 ? time : `${time}:00`}+07:00`);

afterEach(() => {
  jest.useRealTimers();
});

// Each field is judged alone: 12.7 lies within 0 to 10,000 and is floored to 12, while 400 exceeds
// 365 and falls back to 7.
test('fields of a policy that are not valid are replaced by their defaults', () => {
  expect(normalizeSchedulePolicy({ minLeadMinutes: 12.7, maxLeadDays: 400 })).toEqual({
    minLeadMinutes: 12,
    maxLeadDays: 7,
  });
  // The text '15' is not converted, NaN fails every comparison, and 0 days lies below the least
  // value of 1.
  const nonsense = [
    null,
    'x',
    {},
    { minLeadMinutes: '15', maxLeadDays: Number.NaN },
    { minLeadMinutes: -1, maxLeadDays: 0 },
  ];
  for (const policy of nonsense)
    expect(normalizeSchedulePolicy(policy)).toEqual({ minLeadMinutes: 30, maxLeadDays: 7 });
});

// Seven days ahead plus today make eight entries, so 28 December runs to 4 January.
test('the days go on over the end of a month and of a year', () => {
  const days = buildScheduleDays(at('2026-12-28T10:10'));
  expect(days.map(({ label }) => label)).toEqual([
    'Hôm nay',
    'Ngày mai',
    'Thứ 4, 30/12',
    'Thứ 5, 31/12',
    'Thứ 6, 01/01',
    'Thứ 7, 02/01',
    'CN, 03/01',
    'Thứ 2, 04/01',
  ]);
  expect(days[4].date).toEqual(at('2027-01-01T00:00'));
  // The key is a UTC date, and midnight in Vietnam is 17:00 UTC of the day before, so 28 December
  // has the key 2026-12-27. Here the keys only have to differ.
  expect(new Set(days.map(({ key }) => key)).size).toBe(8);
});

// At 10:10 the default lead of 30 minutes ends at 10:40, so 11:00 is the first of 26 slots. Seven
// days later the limit is 10:10, which leaves 00:00 to 10:00, 21 slots. A lead of 10,000 minutes
// is almost seven days, so with a limit of one day nothing is left.
test.each([
  // now, policy, day                                                    slots, first, last
  ['2026-01-31T10:10', {}, '2026-01-31', 26, '11:00', '23:30'],
  ['2026-01-31T23:50', {}, '2026-01-31', 0, undefined, undefined],
  ['2026-01-31T23:50', { minLeadMinutes: 0, maxLeadDays: 1 }, '2026-02-01', 48, '00:00', '23:30'],
  ['2026-01-31T23:50', {}, '2026-02-01', 47, '00:30', '23:30'],
  ['2026-01-31T10:10', {}, '2026-02-07', 21, '00:00', '10:00'],
  ['2026-01-31T10:10', { minLeadMinutes: 10_000, maxLeadDays: 1 }, '2026-02-01', 0, undefined, undefined],
])('at %s with %j, %s has %d slots', (now, policy, day, count, first, last) => {
  const slots = buildScheduleTimeSlots(at(`${day}T00:00`), at(now), policy);
  expect([slots.length, slots[0]?.label, slots.at(-1)?.label]).toEqual([count, first, last]);
});

// Seconds are dropped before rounding to the nearest half hour, so 12:14:59 counts as 12:14 and
// goes down, while 12:15 goes up. A time that is too early moves up to the first slot after the
// lead, and one that is too late moves down to the last slot before the limit.
test.each([
  // asked for, now → offered
  ['2026-01-31T12:14:59', '2026-01-31T10:00:00', '2026-01-31T12:00'],
  ['2026-01-31T12:15:00', '2026-01-31T10:00:00', '2026-01-31T12:30'],
  ['2026-01-31T23:45:00', '2026-01-31T10:00:00', '2026-02-01T00:00'], // over midnight and the month's end
  ['2026-01-31T09:00:00', '2026-01-31T10:00:00', '2026-01-31T10:30'],
  ['2026-01-31T09:00:00', '2026-01-31T10:00:20', '2026-01-31T11:00'], // 10:30 would be 20 s too early
  ['2026-01-31T09:00:00', '2026-01-31T23:40:00', '2026-02-01T00:30'],
  ['2026-03-01T09:00:00', '2026-02-21T10:10:00', '2026-02-28T10:00'],
])('asked for %s at %s, the nearest slot is %s', (date, now, slot) => {
  const offered = clampScheduleDate(at(date), at(now));
  expect(offered).toEqual(at(slot));
  expect(isValidScheduleDate(offered, at(now))).toBe(true);
});

// The lead ends on 7 February at 08:50, but the limit is 1 February at 10:10. The limit is applied
// last and wins, giving 10:00 on that day, so callers still have to check the result.
test('a policy that allows no time gives the latest slot, which is not valid', () => {
  const now = at('2026-01-31T10:10');
  const policy = { minLeadMinutes: 10_000, maxLeadDays: 1 };
  const offered = clampScheduleDate(now, now, 30, policy);
  expect(offered).toEqual(at('2026-02-01T10:00'));
  expect(isValidScheduleDate(offered, now, policy)).toBe(false);
});

// Adding one to the 28th gives 29 February, which `Date` turns into 1 March in 2031.
test('"tomorrow morning" is right on the last evening of a month', () => {
  jest.useFakeTimers({ now: at('2031-02-28T23:59') });
  const pickups = SCHEDULE_PRESETS.map(({ pickupAt }) => pickupAt());
  expect(pickups).toEqual([
    at('2031-03-01T00:29'),
    at('2031-03-01T00:59'),
    at('2031-03-01T01:59'),
    at('2031-03-01T07:00'),
  ]);
});

// Calendar days decide, not hours: 23:55 seen at 00:05 is still today, while 00:10 seen at 23:55
// is tomorrow, only 15 minutes later.
test.each([
  ['2026-01-31T23:55', '2026-01-31T00:05', '23:55 hôm nay', '23:55'],
  ['2026-02-01T00:10', '2026-01-31T23:55', '00:10 ngày mai', '00:10 mai'],
  ['2026-02-02T00:10', '2026-01-31T23:55', '00:10 02/02', '00:10 2/2'],
  ['2027-01-01T07:05', '2026-12-31T08:00', '07:05 ngày mai', '07:05 mai'],
])('a pickup %s, seen at %s, reads "%s"', (pickup, now, text, compact) => {
  expect(formatScheduledTime(at(pickup), at(now))).toBe(text);
  expect(formatScheduledTimeCompact(at(pickup), at(now))).toBe(compact);
  expect(formatScheduledPickupLabel(at(pickup), at(now))).toBe(`Đặt trước · Đón lúc ${text}`);
});

// Minutes are rounded up first, so one second over 59 minutes already reads as an hour. From one
// day on, leftover minutes are dropped: 25 hours 59 minutes reads as 1 day 1 hour.
test.each([
  [-5, 'Đến giờ đón'],
  [0, 'Đến giờ đón'],
  [61, 'Còn 2 phút'],
  [59 * 60, 'Còn 59 phút'],
  [59 * 60 + 1, 'Còn 1 giờ'],
  [90 * 60, 'Còn 1 giờ 30 phút'],
  [24 * 3_600, 'Còn 1 ngày'],
  [25 * 3_600 + 59 * 60, 'Còn 1 ngày 1 giờ'],
])('%d s before the pickup: "%s"', (seconds, text) => {
  const now = at('2026-01-31T23:55');
  expect(formatUntilScheduled(new Date(now.getTime() + seconds * 1_000), now)).toBe(text);
});

test('an arrival has a place and a time, also after midnight', () => {
  const now = at('2026-01-31T23:55');
  expect(formatEstimatedArrivalLabel(10, 'pickup', now)).toBe('Dự kiến đến điểm đón lúc 00:05 ngày mai');
  expect(formatEstimatedArrivalLabel(3, 'destination', now)).toBe('Dự kiến đến điểm đến lúc 23:58 hôm nay');
  expect(formatEstimatedArrivalLabel(3, undefined, now)).toBe('Dự kiến đến lúc 23:58 hôm nay');
  expect([0, -1, Number.NaN].map((minutes) => formatEstimatedArrivalLabel(minutes))).toEqual(['', '', '']);
});
