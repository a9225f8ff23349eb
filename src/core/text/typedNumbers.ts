import { sharedEnds } from './sharedEnds';

/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/** The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. */
export const dongDigitsOf = (text: string): string => digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

/**
 * What stands in a field for at most `most` digits after an edit. What is typed gets the room that is left. A whole number
 * that is pasted or suggested takes the place of the one there: together, cut to length, they would be a number that
 * nobody meant.
 */
export function editedDigits(before: string, text: string, most: number, read = digitsOf): string {
  const digits = read(text);
  if (digits.length <= most) return digits;
  const { start, end } = sharedEnds(before, text);
  const rest = text.length - end;
  if (read(text.slice(start, rest)).length >= before.length) return read(pastedText(before, text)).slice(0, most);
  const room = Math.max(0, most - start - end);
  return read(text.slice(0, start + room) + text.slice(rest));
}

/**
 * What was put into a text: all if something of the text is gone. Beside equal digits it may begin at more than one. Then it
 * is what looks like a phone number, else what stands at an end; else the emptied field asks for it once more.
 */
function pastedText(before: string, text: string): string {
  const length = text.length - before.length;
  const possible = [before.length, ...Array(before.length).keys()]
    .filter((at) => text.slice(0, at) + text.slice(at + length) === before)
    .map((at) => text.slice(at, at + length));
  if (possible.length === 0) return text;
  const isClear = possible.length === 1 || text.startsWith(before) || text.endsWith(before);
  return possible.find((one) => PHONE_START.test(one)) ?? (isClear ? possible[0] : '');
}

const PHONE_START = /^(\+|0[1-9].{7})/; // no code of six digits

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
