import { sharedEnds } from './sharedEnds';

/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/**
 * The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. Of "1.5 triệu"
 * nothing is taken: the emptied field asks for the figure.
 */
export const dongDigitsOf = (text: string): string =>
  /[0-9]\s*(k|nghìn|ngàn|tr|tỷ|tỉ)/i.test(text) ? '' : digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

/**
 * What stands in a field for numbers of `least` to `most` digits after an edit. What is typed gets the room that is left. A
 * whole number that is pasted or suggested takes the place of the one there: together, cut to length, they would be a
 * number that nobody meant.
 */
export function editedDigits(
  before: string,
  text: string,
  most: number,
  { least = most, read = digitsOf } = {},
): string {
  const digits = read(text);
  const { start, end } = sharedEnds(before, text);
  const rest = text.length - end;
  const added = text.slice(start, rest);
  const isBeside = start + end === before.length;
  const isOther = before.length >= least || added.startsWith(before); // else it may be the rest of the begun number
  if (isBeside && isOther && read(added).length >= least) return pastedDigits(before, text, most, read);
  if (digits.length <= most) return digits;
  if (read(added).length > most / 2) return pastedDigits(before, text, most, read);
  const room = Math.max(0, most - start - end);
  return read(text.slice(0, start + room) + text.slice(rest));
}

/**
 * The number that was pasted into another, or over a part of it: the likeliest of all that it may have been. Beside equal
 * digits there can be several; then it is the one that stands at an end, or else the emptied field asks for it once more.
 */
function pastedDigits(before: string, text: string, most: number, read: typeof digitsOf): string {
  const atEnd = read(addedAtEnd(before, text));
  if (/^0?[1-9][0-9]{8}$/.test(atEnd)) return atEnd.slice(0, most); // a phone number

  const possible = possiblyPasted(before, text);
  const parts = text.split(/[^0-9\s.()+-]+/); // of a message: "Ba 2: 0912345678"
  const whole = [...possible, ...parts].filter((one) => read(one).length === most);
  const likeliest = [
    whole.filter((one) => PHONE.test(digitsOf(one))),
    possible.filter((one) => one.length === text.length - before.length), // nothing was selected
    /[^0-9]/.test(text) ? [text] : [], // a message, in place of all that stood there
    whole,
  ].find((ones) => ones.length > 0);

  const numbers = new Set(likeliest?.map((one) => read(one).slice(0, most)));
  return numbers.size === 1 ? [...numbers][0] : atEnd.slice(0, most);
}

function addedAtEnd(before: string, text: string): string {
  if (text.startsWith(before)) return text.slice(before.length);
  return text.endsWith(before) ? text.slice(0, -before.length) : '';
}

/** Every piece of a text that may have taken the place of a part of the text before, or of none. */
export function possiblyPasted(before: string, text: string): string[] {
  const places = [...Array(before.length + 1).keys()];
  const starts = places.filter((start) => text.startsWith(before.slice(0, start)));
  const ends = places.filter((end) => text.endsWith(before.slice(end)));
  return starts.flatMap((start) =>
    ends.filter((end) => start <= end).map((end) => text.slice(start, text.length - before.length + end)),
  );
}

const PHONE = /^(0|840?)[1-9][0-9]{8}$/;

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
