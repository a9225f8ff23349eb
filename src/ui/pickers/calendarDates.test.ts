/*
 * Checks the date rules behind the pickers: how a DD/MM/YYYY text changes while it is typed,
 * corrected, deleted or pasted, and how days, months and limits are worked out. The editing tests
 * replay a user's steps by feeding each shown text back in as the `before` of the next change,
 * since the functions keep no state. Where the cursor matters, the test moves it as a text field
 * would, and asks `dateCursor` when the shown text differs from the typed one.
 */
import { expect, test } from '@jest/globals';
import {
  calendarDateIso,
  calendarDateLimits,
  calendarMonthDays,
  dateCursor,
  editedDateText,
  formatDateInput,
  initialCalendarDate,
} from './calendarDates';

// A slash arrives with the first digit of the next part, not after the second digit of the last
// one: "05" stays "05", and the next 0 makes "05/0".
test('slashes appear while eight digits are typed', () => {
  const shown: string[] = [];
  for (const digit of '05032024') {
    const before = shown.at(-1) ?? '';
    shown.push(editedDateText(before, before + digit));
  }
  expect(shown).toEqual(['0', '05', '05/0', '05/03', '05/03/2', '05/03/20', '05/03/202', '05/03/2024']);
});

// The first loop adds each key to the text already shown. The second passes the raw keys, such as
// "5 3 2" while the field shows "5/3/", as if the slashes had not been drawn yet. Single digits
// get no zero in either case.
test.each(['/', '.', '-', ' ', ','])(
  '"%s" separates the parts, even if the field is drawn later than the typing',
  (key) => {
    const typed = ['5', '3', '2004'].join(key);
    let shown = '';
    for (const next of typed) shown = editedDateText(shown, shown + next);
    expect(shown).toBe('5/3/2004');

    shown = '';
    for (let length = 1; length <= typed.length; length += 1) shown = editedDateText(shown, typed.slice(0, length));
    expect(shown).toBe('5/3/2004');
  },
);

// Eight bare digits are cut as day, month and year without a look at their sense, hence
// "20/24/0305". Nine digits fit no date, so that text comes back unchanged instead of losing a
// digit.
test.each([
  ['2024-3-5', '05/03/2024'],
  ['5.3.2024', '05/03/2024'],
  ['5-3-2024', '05/03/2024'],
  [' 5/3/2024 ', '05/03/2024'],
  ['05/', '05'],
  ['20240305', '20/24/0305'],
  ['05/03/20245', '05/03/20245'], // the field refuses it
])('%s becomes %s', (typed, shown) => expect(formatDateInput(typed)).toBe(shown));

test.each([
  // corrected           what the field shows on the way
  ['the day', ['15/03/1994', '1/03/1994', '17/03/1994']],
  ['the whole day', ['15/03/1994', '1/03/1994', '/03/1994', '2/03/1994', '28/03/1994']],
  ['the month', ['15/03/1994', '15/0/1994', '15/04/1994']],
  ['the day before the year is typed', ['15/03', '1/03', '1/03/1', '1/03/19', '1/03/199', '1/03/1994']],
])('correcting %s leaves the other parts alone', (_, steps) => {
  // `slice(1)` shifts the index by one, so `steps[step]` is the text before `text`. Expecting the
  // steps themselves means that no edit may be altered.
  expect(steps.slice(1).map((text, step) => editedDateText(steps[step], text))).toEqual(steps.slice(1));
});

// A third digit moves on to the year only if nothing follows the month. A slash typed after one
// digit stays, because it ends the part; after two digits it is dropped, as the next digit brings
// its own.
test.each([
  // shown      the change     then shown
  ['1/03', '1/031', '1/03/1'],
  ['1/03', '1/0319', '1/03/19'], // typed faster than the field is drawn
  ['15/03/19', '175/03/19', '15/03/19'], // no room: the wrong digit is deleted first
  ['15/03/1994', '15/0312/1994', '15/03/1994'],
  ['5', '5/', '5/'],
  ['5/3', '5/3/', '5/3/'],
  ['05', '05/', '05'],
  ['05', '05.', '05'],
  ['15/03/1994', '1.5/03/1994', '15/03/1994'],
])('%s changed to %s shows %s', (before, text, shown) => expect(editedDateText(before, text)).toBe(shown));

test('Backspace skips the slashes and moves the cursor, and the year stays', () => {
  const shown = ['15/03/1994'];
  let cursor = '15/03/'.length;
  for (let press = 0; press < 4; press += 1) {
    const before = shown[press];
    // Removes the character before the cursor, as Backspace does. From "15/03/1994" with the
    // cursor at 6 that is a slash, so the 3 goes instead and the cursor lands at 4, where the
    // digit was.
    const text = before.slice(0, Math.max(0, cursor - 1)) + before.slice(cursor);
    shown.push(editedDateText(before, text));
    cursor = shown[press + 1] === text ? cursor - 1 : dateCursor(before, text, shown[press + 1]);
  }
  expect(shown.slice(1)).toEqual(['15/0/1994', '15//1994', '1//1994', '//1994']);
  expect(cursor).toBe(0);
  expect(editedDateText('15/03', '1503')).toBe('1/03');
});

test.each(['/', '.'])('"%s" typed before a slash moves the cursor to the next part', (key) => {
  const text = `5${key}/03`;
  expect(editedDateText('5/03', text)).toBe('5/03');
  expect(dateCursor('5/03', text, '5/03')).toBe('5/'.length);
});

// The bar marks the cursor. An empty selection is found at place 0, so typing starts there. In
// "//1994" the third key gives "121//1994", which is read as "12/1/1994" with the cursor behind
// the new month.
test.each([
  // date        selected  typed    then shown
  ['//1994', '', '1211', '12/11|/1994'],
  ['//1994', '', '12/11', '12/11|/1994'],
  ['//1994', '', '12.11', '12/11|/1994'],
  ['15/03/1994', '15/03', '1211', '12/11|/1994'],
  ['15/03/1994', '15/03', '3012', '30/12|/1994'], // the 3 could also be the old one
  ['15/03/1994', '15/0', '12', '12|/3/1994'],
  ['15/03/1994', '03/', '11', '15/11|/1994'],
])('in %s the selected %j is replaced by typing %s', (date, selected, keys, expected) => {
  let cursor = date.indexOf(selected);
  let shown = date;
  // The selection is left out of `rest` once, so the first key replaces it and later keys are
  // inserted at the cursor.
  let rest = date.slice(cursor + selected.length);
  for (const key of keys) {
    const text = shown.slice(0, cursor) + key + rest;
    const edited = editedDateText(shown, text);
    cursor = edited === text ? cursor + 1 : dateCursor(shown, text, edited);
    shown = edited;
    rest = shown.slice(cursor);
  }
  expect(`${shown.slice(0, cursor)}|${rest}`).toBe(expected);
});

test('a date is deleted from its end, slash by slash, or pasted over', () => {
  expect(editedDateText('15/03/1', '15/03/')).toBe('15/03');
  expect(editedDateText('15/03/1994', '5.4.1990')).toBe('05/04/1990');
});

// The pasted date lands behind, in front of or inside the old one, as in "1" + "12/08/1990" +
// "5/03/1994". The old text has to be told apart from it by comparing with `before`.
test.each([
  // before        after pasting
  ['05/03/1994', '05/03/199412/08/1990'],
  ['05/03/1994', '12/08/199005/03/1994'],
  ['15/03/1994', '112/08/19905/03/1994'],
  ['05/03/1994', '05/03/199412081990'],
  ['05/03/2004', '05/03/2004 12/08/1990'],
  ['05/0', '05/012/08/1990'],
])('a whole date pasted into %s replaces it: %s', (before, text) => {
  expect(editedDateText(before, text)).toBe('12/08/1990');
});

// Words are tolerated as long as exactly one date can be read from what was pasted. With two, the
// text stays as it is for the user to sort out.
test.each([
  ['', 'ngày 5/3/1994', '05/03/1994'],
  ['', '5 tháng 3 năm 1994', '05/03/1994'],
  ['', 'Ngày 05 tháng 03, 1994', '05/03/1994'],
  ['', '5 thang 3 nam 1994', '05/03/1994'],
  ['', '5 thg 3, 1994', '05/03/1994'],
  ['', '5 tháng 3 1994', '05/03/1994'],
  ['', '5/3/1994 (theo CCCD)', '05/03/1994'],
  ['12/08/1990', 'sinh 5-3-1994', '05/03/1994'],
  ['12/08/1990', '12/08/1990ngày 5/3/1994', '05/03/1994'],
  // two dates: nobody knows which one is meant
  ['12/08/1990', '12/08/199005/03/1994, cấp 12/05/2021', '12/08/199005/03/1994, cấp 12/05/2021'],
  ['12/08/1990', '12/08/x1990', '12/08/1990'],
])('a date pasted with words into %j, %j: %s', (before, text, shown) => {
  expect(editedDateText(before, text)).toBe(shown);
});

// 2000 is a leap year and 2100 is not, by the rule of centuries. "5/3/2024" is refused because day
// and month need two digits here.
test.each([
  ['29/02/2024', '2024-02-29'],
  ['29/02/2000', '2000-02-29'],
  ['31/12/2100', '2100-12-31'],
  ['29/02/2023', null],
  ['29/02/2100', null],
  ['31/04/2024', null],
  ['10/13/2024', null],
  ['00/01/2024', null],
  ['31/12/1899', null],
  ['5/3/2024', null],
])('%s is the day %s', (text, iso) => expect(calendarDateIso(text)).toBe(iso));

// 1 March 2024 is a Friday, so four places from Monday stay empty and day 31 is at index 4 + 30 =
// 34.
test('March 2024 begins on the fifth place of its first week', () => {
  const days = calendarMonthDays(2024, 3);
  expect(days).toHaveLength(42);
  expect(days.slice(0, 5)).toEqual([null, null, null, null, '2024-03-01']);
  expect(days.slice(34, 36)).toEqual(['2024-03-31', null]);
});

// A maximum before the minimum leaves one selectable day. 30 February does not exist and 1850 is
// before the first year, so both fall back to the defaults.
test('limits that contradict each other or name no day', () => {
  expect(calendarDateLimits('2030-01-01', '2024-01-01')).toEqual({ minimum: '2030-01-01', maximum: '2030-01-01' });
  expect(calendarDateLimits('2024-02-30', '1850-01-01')).toEqual({ minimum: '1900-01-01', maximum: '2100-12-31' });
});

// "5/3/1990" is not yet a full date, so today counts, and 2024 is moved back to the maximum in
// 2008. Passing today in keeps the test independent of the clock.
test('a picker opens on the day of its field, else on today, always within its limits', () => {
  const limits = calendarDateLimits('1950-01-01', '2008-06-30');
  expect(initialCalendarDate('05/03/1990', limits, '2024-03-01')).toBe('1990-03-05');
  expect(initialCalendarDate('5/3/1990', limits, '2024-03-01')).toBe('2008-06-30');
  expect(initialCalendarDate('', calendarDateLimits(), '2024-03-01')).toBe('2024-03-01');
});
