import { isMessage, numberInMessage } from './numberInMessage';
import { sharedEnds } from './sharedEnds';

/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/**
 * The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. Of "1.5 triệu"
 * nothing is taken: the emptied field asks for the figure.
 */
export const dongDigitsOf = (text: string): string =>
  SHORTENED.test(text.normalize()) ? '' : digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

const SHORTENED = /[0-9]\s*(k|nghìn|ngàn|tr|triệu|tỷ|tỉ)(?!\p{L})/iu; // "350k", but not "350.000 khi giao"

interface NumberOptions {
  read?: (text: string) => string;
  /** How many digits a whole number has. */
  longest?: number;
  shortest?: number;
}

/**
 * What stands in a field for at most `most` digits after an edit. What is typed gets the room that is left, and a number may
 * come in pieces. A whole one that is pasted or suggested takes the place of the one there: if both have more digits together
 * than one can have, or if it begins with what was typed of it. Of a message only the number is taken.
 */
export function editedDigits(
  before: string,
  text: string,
  most: number,
  { read = digitsOf, longest = most, shortest = longest }: NumberOptions = {},
): string {
  const { start, end } = sharedEnds(before, text);
  const rest = text.length - end;
  const added = text.slice(start, rest);
  if (isMessage(added) && read === digitsOf) return digitsOfMessage(before, text, shortest, longest);

  const isBegunAnew = before.length > 2 && added.startsWith(before); // "1" and "10…" can be one number
  const isOther = digitsOf(text).length > longest || isBegunAnew;
  if (isOther && read(added).length >= longest / 2) return pastedNumber(before, text, most, read);

  const digits = read(text);
  const room = Math.max(0, most - start - end);
  return digits.length <= most ? digits : read(text.slice(0, start + room) + text.slice(rest));
}

/**
 * The number that was put beside another, into it, or in its place. Between equal digits it can be one of several: then it is
 * what looks like a phone number, or stands at an end. If that does not help, the emptied field asks for it once more.
 */
function pastedNumber(before: string, text: string, most: number, read: typeof digitsOf): string {
  const possible = insertedTexts(before, text);
  if (possible.length === 0) {
    const digits = read(text);
    return digits.length <= most ? digits : ''; // too many: a part of the old number is still among them
  }
  const isClear = possible.length === 1 || text.startsWith(before) || text.endsWith(before);
  const pasted = possible.find((one) => PHONE_START.test(one)) ?? (isClear ? possible[0] : '');
  return read(pasted).slice(0, most);
}

const PHONE_START = /^(\+|0[1-9].{7})/; // no code of six digits

/**
 * The number of a message that was pasted beside the one there or in its place. If several can be meant, the emptied field asks
 * for it once more. Too few digits stay, for the field to refuse them.
 */
function digitsOfMessage(before: string, text: string, shortest: number, longest: number): string {
  const possible = [text, ...insertedTexts(before, text)].map((one) => numberInMessage(one, shortest, longest));
  const found = new Set(possible.filter(Boolean));
  if (found.size === 1) return [...found][0];
  const digits = digitsOf(text);
  return digits.length < shortest ? digits : '';
}

/** All that may have been put into a text of which nothing is gone. */
export function insertedTexts(before: string, text: string): string[] {
  const length = text.length - before.length;
  return [before.length, ...Array(before.length).keys()]
    .filter((at) => text.slice(0, at) + text.slice(at + length) === before)
    .map((at) => text.slice(at, at + length));
}

/** The digits of an amount that stands there without dots, after an edit. "1.5" can be the first keys of 1.500.000. */
export function editedPlainDong(before: string, text: string): string {
  const { start, end } = sharedEnds(before, text);
  const isTyped = text.length - start - end <= 2; // a busy phone tells of two keys at once
  return isTyped ? digitsOf(text) : dongDigitsOf(text);
}

/** An amount while it is typed: "1.200.000". */
export const dottedDong = (digits: string): string => digits.replace(/\B(?=([0-9]{3})+$)/g, '.');

/**
 * What an edit has made of an amount that stood there with its dots, and where the cursor belongs once the new amount has
 * its own. Which of several equal digits went, only the digits `behind` the cursor tell. A busy phone goes on from the text
 * that it `told` last, and has not drawn the answer yet.
 */
export function editedDong(before: string, text: string, behind = 0, told = before) {
  const typed = [before, told]
    .map((one) => sharedEnds(one, text))
    .find(({ start, end }) => text.length - start - end <= 1);
  // only a pasted amount can have decimals: "15.00" is what deleting leaves
  const digits = (typed ? digitsOf(text) : dongDigitsOf(text)).replace(/^0+(?=[0-9])/, '');
  const isStillBehind = digits.endsWith(digitsOf(before).slice(-behind));
  const kept = typed ? Math.max(digitsBehind(text.length - typed.end, text), isStillBehind ? behind : 0) : 0;
  const cursor = dottedDong(digits).search(new RegExp(`(\\.?[0-9]){${kept}}$`));
  return { digits, cursor: Math.max(0, cursor) };
}

/** How many digits stand behind the cursor. */
export const digitsBehind = (cursor: number, text: string): number => digitsOf(text.slice(cursor)).length;
