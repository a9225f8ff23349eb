import { sharedEnds } from '@/core/text/sharedEnds';
import { insertedTexts } from '@/core/text/typedNumbers';

/** An ISO date: year, month and day with leading zeros, so that texts compare like days. */
type IsoDate = string;

interface CalendarLimits {
  minimum: IsoDate;
  maximum: IsoDate;
}

const FIRST_YEAR = 1900;
const LAST_YEAR = 2100;

/** The day that a DD/MM/YYYY text names; null when there is no such day. */
export function calendarDateIso(text: string): IsoDate | null {
  const parts = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(text.trim());
  if (!parts) return null;
  const [day, month, year] = parts.slice(1).map(Number);
  if (year < FIRST_YEAR || year > LAST_YEAR || month < 1 || month > 12) return null;
  return day >= 1 && day <= daysInMonth(year, month) ? isoDate(year, month, day) : null;
}

export function calendarDateText(iso: IsoDate): string {
  return iso.split('-').reverse().join('/');
}

/** The day on the device's own calendar. */
export function localCalendarDate(now = new Date()): IsoDate {
  return isoDate(now.getFullYear(), now.getMonth() + 1, now.getDate());
}

/** Limits that name no day count as missing; a maximum before the minimum becomes the minimum. */
export function calendarDateLimits(minimumDate?: IsoDate, maximumDate?: IsoDate): CalendarLimits {
  const minimum = isRealDate(minimumDate) ? minimumDate : `${FIRST_YEAR}-01-01`;
  const maximum = isRealDate(maximumDate) ? maximumDate : `${LAST_YEAR}-12-31`;
  return maximum < minimum ? { minimum, maximum: minimum } : { minimum, maximum };
}

/** Six weeks from Monday to Sunday; null where the month has no day. */
export function calendarMonthDays(year: number, month: number): (IsoDate | null)[] {
  const lead = (new Date(Date.UTC(year, month - 1, 1)).getUTCDay() + 6) % 7;
  const length = daysInMonth(year, month);
  return Array.from({ length: 42 }, (_, cell) => {
    const day = cell - lead + 1;
    return day >= 1 && day <= length ? isoDate(year, month, day) : null;
  });
}

/** Formats typed or pasted text as DD/MM/YYYY, as far as possible. */
export function formatDateInput(text: string): string {
  const trimmed = text.trim();
  const whole = wholeDateText(trimmed);
  if (whole) return whole;

  const digits = trimmed.replace(/\D/g, '');
  if (digits.length > 8) return trimmed;
  return [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4)].filter(Boolean).join('/');
}

/** A date that has all its parts, in the form DD/MM/YYYY; null while one is missing. */
export function wholeDateText(text: string): string | null {
  const yearFirst = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text);
  if (yearFirst) return calendarDateText(isoDate(yearFirst[1], yearFirst[2], yearFirst[3]));
  const dayFirst = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/.exec(text) ?? dateInWords(text);
  return dayFirst && calendarDateText(isoDate(dayFirst[3], dayFirst[2], dayFirst[1]));
}

/** The only date in a text like "sinh ngày 5/3/1994" or "5 tháng 3 năm 1994". */
function dateInWords(text: string): RegExpMatchArray | null {
  if (!/\p{L}/u.test(text)) return null;
  const dates = [...text.normalize().matchAll(DATE_IN_WORDS)];
  return dates.length === 1 ? dates[0] : null;
}

const DATE_IN_WORDS = /(\d{1,2})\s*(?:[/.-]|th[áa]?n?g)\s*(\d{1,2})\s*(?:[/.,\s-]|n[ăa]m)\s*(\d{4})(?!\d)/giu;

/**
 * What a date field shows after a change. To correct a digit, users first delete it. The other parts then keep their
 * places, and a part with a single digit gets its zero when the field loses the focus. A slash between two parts cannot
 * be deleted: the digit before it is deleted instead.
 */
export function editedDateText(before: string, text: string): string {
  const digitAt = digitBeforeDeletedSlash(before, text);
  if (digitAt !== null) return before.slice(0, digitAt) + before.slice(digitAt).replace(/^\d/, '');
  const replaced = replacedParts(before, text);
  if (replaced) return replaced.shown;

  const slashed = withSlashes(text);
  const { start, end } = sharedEnds(before, slashed);
  const isPasted = slashed.length - start - end > 2; // a busy phone may report two keys at once
  if (!slashed.includes('/') || (isPasted && wholeDateText(text))) return formatDateInput(text);

  const isSecondSlash = !isPasted && slashed.slice(start - 1, slashed.length - end) === '//';
  const hasRoom = /^\d{0,2}\/\d{0,2}\/?\d{0,4}$/.test(slashed);
  if (isPasted && !hasRoom) return pastedDate(before, text) ?? formatDateInput(text);
  if (isSecondSlash || !hasRoom) return before;
  return slashed
    .replace(/^(\d{0,2}\/\d\d)(\d+)$/, '$1/$2') // the year begins
    .replace(/(?<!(^|\/)\d)\/+$/, ''); // a typed slash counts only after a single digit, as in 5/3/1994
}

/** A whole date that was pasted into another one, or beside it. It replaces the other one. */
const pastedDate = (before: string, text: string): string | undefined =>
  insertedTexts(before, text)
    .map((one) => one.trim())
    .filter((one) => /^\d{8}$/.test(one) || wholeDateText(one))
    .map(formatDateInput)
    .find(calendarDateIso);

/**
 * Reads other separators as slashes, because the number pads of phones have no slash. If the month was deleted, the
 * digits typed after a whole day are the new month.
 */
const withSlashes = (text: string) => text.replace(/[ .,-]/g, '/').replace(/^(\d\d)(\d\d?)\/\//, '$1/$2/');

/** The place of the cursor when a date field shows another text than the typed one. */
export function dateCursor(before: string, text: string, shown: string): number {
  const known = digitBeforeDeletedSlash(before, text) ?? replacedParts(before, text)?.cursor;
  if (known !== undefined) return known;
  const slashed = withSlashes(text);
  const deletedMonth = slashed.indexOf('///'); // the third slash was typed: the cursor goes to the month
  if (deletedMonth >= 0) return deletedMonth + 1;
  return Math.max(0, shown.length - sharedEnds(before, slashed).end);
}

/**
 * The text and the cursor after typing over selected parts in front of a year. Their slashes stay, behind the cursor.
 */
function replacedParts(before: string, text: string) {
  const shared = sharedEnds(before, text);
  const { start } = shared;
  // A single digit in front of the year is the typed one, even if the old month ended with the same digit.
  const isMonthsEnd = start === 0 && /^\d\/\d{4}$/.test(text) && /\d$/.test(before.slice(0, -shared.end));
  const end = isMonthsEnd ? '/YYYY'.length : shared.end;
  const cursor = text.length - end;
  const slashes = before.slice(start, before.length - end).replace(/\d/g, '');
  const shown = text.slice(0, cursor) + slashes + text.slice(cursor);
  return slashes && end >= 4 && /^\d{0,2}\/\d{0,2}\/\d{4}$/.test(shown) ? { shown, cursor } : null;
}

/**
 * The place of the digit that is deleted instead of a slash. Null if the change did not delete a slash between two
 * parts.
 */
function digitBeforeDeletedSlash(before: string, text: string): number | null {
  const { start, end } = sharedEnds(before, text);
  const isOneDeleted = before.length - text.length === 1 && start + end === text.length;
  const isSlashDeleted = isOneDeleted && before[start] === '/' && end > 0;
  return isSlashDeleted ? before.slice(0, start).search(/\d?\/*$/) : null;
}

/** Where a picker opens: on the field's day, else on today, moved into the limits. */
export function initialCalendarDate(
  text: string,
  { minimum, maximum }: CalendarLimits = calendarDateLimits(),
  today = localCalendarDate(),
): IsoDate {
  const wanted = calendarDateIso(text) ?? today;
  if (wanted < minimum) return minimum;
  return wanted > maximum ? maximum : wanted;
}

const daysInMonth = (year: number, month: number) => new Date(Date.UTC(year, month, 0)).getUTCDate();

const isoDate = (year: number | string, month: number | string, day: number | string): IsoDate =>
  `${year}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`;

const isRealDate = (date: IsoDate | undefined): date is IsoDate =>
  date !== undefined && /^\d{4}-\d{2}-\d{2}$/.test(date) && calendarDateIso(calendarDateText(date)) !== null;
