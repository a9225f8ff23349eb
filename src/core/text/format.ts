type Amount = number | string | null | undefined;

// Made on first use: the phone's engine takes some milliseconds for each formatter.
let currencyFormat: Intl.NumberFormat | undefined;
let numberFormat: Intl.NumberFormat | undefined;
const distanceFormats = new Map<number, Intl.NumberFormat>();

/** Whole dong ("12.500 ₫", "−5.000 ₫"). Null and an empty text count as zero: test for a missing amount first. */
export function formatCurrency(amount: Amount): string {
  const vnd = Number(amount);
  if (!Number.isFinite(vnd)) return '—';
  currencyFormat ??= new Intl.NumberFormat('vi-VN', { style: 'currency', currency: 'VND', maximumFractionDigits: 0 });
  return currencyFormat.format(vnd).replace('-', '−'); // as wide as a "+", and never at the end of a line
}

/** "12.500" */
export function formatNumber(value: number): string {
  numberFormat ??= new Intl.NumberFormat('vi-VN');
  return numberFormat.format(value);
}

/** Kilometres with at most one decimal ("2,5 km"). */
export function formatDistance(km: Amount, minimumFractionDigits = 0): string {
  const distance = Number(km);
  if (!Number.isFinite(distance)) return '—';
  let format = distanceFormats.get(minimumFractionDigits);
  if (!format) {
    format = new Intl.NumberFormat('vi-VN', { minimumFractionDigits, maximumFractionDigits: 1 });
    distanceFormats.set(minimumFractionDigits, format);
  }
  return `${format.format(distance)} km`;
}

/** The part of an address before its first comma, cut to `max` characters with "…". */
export function shortLocation(address: string | null | undefined, max?: number): string {
  const first = (address ?? '').split(',', 1)[0].trim();
  if (max === undefined || first.length <= max) return first;
  return `${first.slice(0, Math.max(0, max - 1)).trimEnd()}…`;
}

const AREA_WORDS = ['phường', 'p.', 'quận', 'q.', 'huyện', 'thành phố', 'tp.', 'tỉnh'];

/** The street and the first ward, district or city of an address, for labels on a map. */
export function compactMapAddress(address: string | null | undefined): string {
  const [street = '', ...areas] = (address ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
  const named = areas.find((area) => AREA_WORDS.some((word) => area.toLowerCase().includes(word)));
  const area = named ?? areas[0];
  return area ? `${street}, ${area}` : street;
}

// Dates are written without `Intl`: lists need many of them, and the Vietnamese formats differ between phones
// ("02-03"). All are in the phone's time zone, and empty if the time is invalid.

type Time = string | number | Date;

function written(time: Time, write: (date: Date) => string): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? '' : write(date);
}
const twoDigits = (value: number) => String(value).padStart(2, '0');

/** "08:05" */
export const formatClock = (time: Time): string =>
  written(time, (date) => `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`);

/** "08:05:07", for what ends within a minute or so. */
export const formatExactClock = (time: Time): string =>
  written(time, (date) => `${formatClock(time)}:${twoDigits(date.getSeconds())}`);

/** "02/03" */
export const formatDayMonth = (time: Time): string =>
  written(time, (date) => `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}`);

/** "2/3" */
export const formatShortDayMonth = (time: Time): string =>
  written(time, (date) => `${date.getDate()}/${date.getMonth() + 1}`);

/** "Thứ 2, 02/03", on a Sunday "CN, 01/03" */
export const formatWeekday = (time: Time): string =>
  written(time, (date) => `${date.getDay() === 0 ? 'CN' : `Thứ ${date.getDay() + 1}`}, ${formatDayMonth(time)}`);

/** "02/03/2026" */
export const formatDate = (time: Time): string =>
  written(time, (date) => `${formatDayMonth(time)}/${date.getFullYear()}`);

/** "08:05 02/03/2026" */
export const formatDateTime = (time: Time): string => written(time, () => `${formatClock(time)} ${formatDate(time)}`);

/** "02 tháng 3, 2026" */
export const formatLongDate = (time: Time): string =>
  written(time, (date) => `${twoDigits(date.getDate())} tháng ${date.getMonth() + 1}, ${date.getFullYear()}`);
