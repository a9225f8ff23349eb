import { sharedEnds } from './sharedEnds';

/** The digits of a number that may have been pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/**
 * The digits of an amount in whole dong. Decimals are dropped, because banks write "200.000,00 đ". A shortened amount
 * such as "1.5 triệu" gives an empty text, so that the user enters all digits.
 */
export const dongDigitsOf = (text: string): string =>
  SHORTENED.test(text.normalize()) ? '' : digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

const SHORTENED = /[0-9]\s*(k|nghìn|ngàn|tr|triệu|tỷ|tỉ)(?!\p{L})/iu; // "350k", but not "350.000 khi giao"

/**
 * The value of a field for at most `most` digits after an edit: the digits of the text. One typed digit too many is
 * ignored. A pasted number is never cut off: if it is too long, the form refuses it.
 */
export function editedDigits(before: string, text: string, most: number): string {
  const digits = digitsOf(text);
  return digits.length > most && digits.length === before.length + 1 ? before : digits;
}

/** The texts that may have been inserted into `before` to give `text`. None if a part of `before` is missing. */
export function insertedTexts(before: string, text: string): string[] {
  const length = text.length - before.length;
  return [before.length, ...Array(before.length).keys()]
    .filter((at) => text.slice(0, at) + text.slice(at + length) === before)
    .map((at) => text.slice(at, at + length));
}

/** An amount while it is typed: "1.200.000". */
export const dottedDong = (digits: string): string => digits.replace(/\B(?=([0-9]{3})+$)/g, '.');

/**
 * The digits of an amount after an edit, and the place of the cursor in the new amount with its dots. `before` is the
 * shown amount, `behind` the number of digits behind the cursor: it tells which of several equal digits was deleted.
 * `reported` is the last text that came from the field: a busy phone edits that one, since it has not drawn `before`
 * yet.
 */
export function editedDong(before: string, text: string, behind = 0, reported = before) {
  const typed = [before, reported]
    .map((one) => sharedEnds(one, text))
    .find(({ start, end }) => text.length - start - end <= 1);
  // Only a pasted amount can have decimals. A typed "15.00" is what a deleted digit leaves of "15.000".
  const digits = (typed ? digitsOf(text) : dongDigitsOf(text)).replace(/^0+(?=[0-9])/, '');
  const isStillBehind = digits.endsWith(digitsOf(before).slice(-behind));
  const kept = typed ? Math.max(digitsBehind(text.length - typed.end, text), isStillBehind ? behind : 0) : 0;
  const cursor = dottedDong(digits).search(new RegExp(`(\\.?[0-9]){${kept}}$`));
  return { digits, cursor: Math.max(0, cursor) };
}

/** The number of digits behind the cursor. */
export const digitsBehind = (cursor: number, text: string): number => digitsOf(text.slice(cursor)).length;
