/**
 * Holds the limits and choices of a driver registration, and the functions that check or read what
 * a driver enters. The checks return a text for the user, or null when the value is fine. Dates
 * are handled as calendar days: the age check expects ISO days, while `parseKycDob` accepts looser
 * writing and gives null for what is no real day.
 */
export const DRIVER_REGISTRATION_AGE = { min: 18, max: 70 };
/** The server's code for a registration refused by age. */
export const DRIVER_REGISTRATION_AGE_CODE = 'DRIVER_REGISTRATION_AGE_OUT_OF_RANGE';
export const DRIVER_REGISTRATION_AGE_MESSAGE = 'Độ tuổi đăng ký từ 18 đến 70.';

/**
 * One @ and no spaces, with a dot somewhere after the @ that has text on both sides.
 */
export const DRIVER_CONTACT_EMAIL_RE = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const EMAIL_MAX_LENGTH = 255;

export const DRIVER_CAR_PASSENGERS = [
  { key: 4, label: '4 khách' },
  { key: 6, label: '6 khách' },
] as const;

export const DRIVER_FUEL_OPTIONS = [
  { key: 'GASOLINE', label: 'Xăng' },
  { key: 'ELECTRIC', label: 'Điện' },
] as const;

export const DRIVER_OPERATING_REGIONS = ['TP Hồ Chí Minh', 'Hà Nội'] as const;

export const DRIVER_EMERGENCY_RELATIONSHIPS = [
  'Cha',
  'Mẹ',
  'Vợ/chồng',
  'Người giám hộ hợp pháp',
  'Anh/chị/em ruột',
  'Ông/bà',
  'Cô/dì/chú/bác/cậu',
  'Con',
] as const;

export const DRIVER_COOPERATIVE_PAPER_KEYS = [
  'coopMemberPayment',
  'coopRegistrationCert',
  'coopTransportConfirm',
] as const;

export const DRIVER_COOPERATIVE_PHOTO_KEYS = [
  'contractVehicleBadge',
  'coopContractStickerFront',
  'coopContractStickerRear',
] as const;

/** Both days as valid ISO dates (YYYY-MM-DD). */
export function driverRegistrationAgeError(birthDate: string, today: string): string | null {
  const age = ageInYears(birthDate, today);
  // Both limits are included. An unreadable date gives NaN, which fails both comparisons and is
  // refused.
  const allowed = age >= DRIVER_REGISTRATION_AGE.min && age <= DRIVER_REGISTRATION_AGE.max;
  return allowed ? null : DRIVER_REGISTRATION_AGE_MESSAGE;
}

function ageInYears(birthDate: string, today: string): number {
  const [birthYear, birthMonth, birthDay] = birthDate.split('-').map(Number);
  const [year, month, day] = today.split('-').map(Number);
  // Born 2008-06-15, on 2026-06-14: same month, but 14 is less than 15, so the age is 2026 - 2008
  // - 1 = 17.
  const hadBirthday = month > birthMonth || (month === birthMonth && day >= birthDay);
  return year - birthYear - (hadBirthday ? 0 : 1);
}

/** The address is optional here, and may have any domain. */
export function driverContactEmailError(text: string): string | null {
  const email = text.trim();
  if (!email) return null;
  return email.length <= EMAIL_MAX_LENGTH && DRIVER_CONTACT_EMAIL_RE.test(email) ? null : 'Email không hợp lệ.';
}

/** The vehicle key under which a car is registered. */
export function selectedDriverCarType(fuel: string | null | undefined, passengers: 4 | 6) {
  return `CAR_${fuel === 'ELECTRIC' ? 'ELECTRIC' : 'GAS'}_${passengers}` as const;
}

/** Reads a date as drivers and identity cards write it, "28/2/1990" or "1990-02-28": midnight UTC of that day. */
export function parseKycDob(text: string | null | undefined): Date | null {
  // NFKC turns full-width digits into plain ones. Then the various dashes become "-" and spaces
  // go, so " 28 . 02 . 1990 " ends as "28.02.1990".
  const plain = (text ?? '')
    .normalize('NFKC')
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .replace(/\s/g, '');
  // A time after the day is dropped without converting it, so no time zone can shift the birthday.
  const iso = /^([0-9]{4})-([0-9]{2})-([0-9]{2})(?:T.*)?$/.exec(plain);
  if (iso) return calendarDay(iso[1], iso[2], iso[3]);
  // The day comes first: in "10/13/1990" the 13 is the month, and `calendarDay` refuses it.
  const written = /^([0-9]{1,2})[/.-]([0-9]{1,2})[/.-]([0-9]{4})$/.exec(plain);
  return written && calendarDay(written[3], written[2], written[1]);
}

function calendarDay(yearText: string, monthText: string, dayText: string): Date | null {
  const [year, month, day] = [yearText, monthText, dayText].map(Number);
  // Also keeps out years below 100, which `Date.UTC` would move into the 1900s.
  if (year < 1900 || year > 2100) return null;
  const date = new Date(Date.UTC(year, month - 1, day));
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day; // `Date` turns 31 April into 1 May
  return exists ? date : null;
}
