import { digitsOf, editedDigits, insertedTexts } from './typedNumbers';

/** Most characters that a phone field accepts. */
export const PHONE_INPUT_MAX_LENGTH = 10;
export const AUTH_PHONE_RE = /^[0-9]{10}$/;
export const REGISTRATION_PHONE_RE = AUTH_PHONE_RE;

const NATIONAL_LENGTH = 9; // the digits after "+84"

/** The digits of a typed or pasted number. A country code becomes the leading "0", also in "+84 (0)912…". */
export function filterPhoneDigits(text: string): string {
  const digits = text.replace(/[^0-9]/g, '');
  const hasCountryCode = digits.startsWith('84') && (text.trim().startsWith('+') || digits.length >= 11);
  return hasCountryCode ? digits.replace(/^840?/, '0') : digits;
}

/** A complete phone number as people write it, also within a message: "Ba 2: +84 (0)912 345 678, 12 Lê Lợi". */
const WRITTEN_PHONE = /(?<![0-9])((\+|00)?84[\s().-]*0?|0)[\s().-]*[1-9]([\s().-]*[0-9]){8}(?![0-9])/;

/** The digits of a field for a phone number after an edit. A complete number, pasted or suggested, replaces the old one. */
function readPhone(before: string, text: string): string {
  const added = insertedTexts(before, text).find((one) => WRITTEN_PHONE.test(one)) ?? text;
  const written = WRITTEN_PHONE.exec(added)?.[0] ?? added;
  return filterPhoneDigits(written.replace(/^00(?=84)/, '+')); // "00" is another way to write "+"
}

/** A contact's number after an edit of its field. */
export const editedContactPhone = (before: string, text: string): string =>
  editedDigits(before, readPhone(before, text), PHONE_INPUT_MAX_LENGTH);

export function isValidAuthPhone(text: string): boolean {
  return AUTH_PHONE_RE.test(text.trim());
}

export function isValidRegistrationPhone(text: string): boolean {
  return REGISTRATION_PHONE_RE.test(text.trim());
}

/** Whether a rider can be called about a ride; an account made by social sign-in may have no phone. */
export function hasRiderContactPhone(phone: string | null | undefined): boolean {
  return AUTH_PHONE_RE.test(phone ?? '');
}

/** The digits for a field behind a fixed "+84". */
export function vietnamPhoneNationalInput(text: string): string {
  return filterPhoneDigits(text).replace(/^0/, '');
}

export function limitVietnamPhoneNationalInput(text: string): string {
  return vietnamPhoneNationalInput(text).slice(0, NATIONAL_LENGTH);
}

/** The value of a field behind a fixed "+84" after an edit. */
export function editedNationalInput(before: string, text: string): string {
  if (before.endsWith(text)) return text; // the first digit was deleted: keep a "0" after it, until another is typed
  const isTyped = text.length - before.length === 1;
  if (isTyped && text.startsWith('84')) return digitsOf(text).slice(0, NATIONAL_LENGTH + 1); // see `nationalInputFault`
  return editedDigits(before, readPhone(before, text).replace(/^0/, ''), NATIONAL_LENGTH);
}

/**
 * A typed "84" can be the country code again, or the beginning of a number like 084 345 6785. Only the user knows
 * which, so one digit too many stays in the field, and this text tells them.
 */
export const nationalInputFault = (national: string): string | undefined =>
  national.length > NATIONAL_LENGTH ? 'Chỉ nhập 9 chữ số sau +84.' : undefined;

/** The ten-digit number of a national input, or null while it is incomplete. */
export function vietnamPhoneFromNational(national: string): string | null {
  const digits = /^0?([1-9][0-9]{8})$/.exec(national)?.[1];
  return digits ? `0${digits}` : null;
}

/** "0912345678" as "+84 912 345 678". */
export function formatVietnamPhone(phone: string): string {
  if (!phone.startsWith('0')) return `+84 ${phone}`;
  return `+84 ${phone.slice(1, 4)} ${phone.slice(4, 7)} ${phone.slice(7)}`;
}
