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

/**
 * What stands in a field for at most `most` digits after an edit. A text with letters is not taken: some of its digits may be
 * of something else. A key too many is not taken either, but what is pasted is never cut: two numbers side by side stay whole,
 * and the form refuses them.
 */
export function editedDigits(before: string, text: string, most: number): string {
  const digits = digitsOf(text);
  const isKeyTooMany = digits.length > most && digits.length === before.length + 1;
  return isKeyTooMany || /\p{L}/u.test(text) ? before : digits;
}

/** All that may have been put into a text of which nothing is gone. */
export function insertedTexts(before: string, text: string): string[] {
  const length = text.length - before.length;
  return [before.length, ...Array(before.length).keys()]
    .filter((at) => text.slice(0, at) + text.slice(at + length) === before)
    .map((at) => text.slice(at, at + length));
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
