import { sharedEnds } from './sharedEnds';

/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/** The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. */
export const dongDigitsOf = (text: string): string => digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

/**
 * What stands in a field for at most `most` digits after an edit. A number that is pasted or suggested beside a begun one
 * takes its place: together, cut to length, they would be a number that nobody meant. A digit too many is refused.
 */
export function editedDigits(before: string, text: string, most: number, read = digitsOf): string {
  const digits = read(text);
  if (digits.length <= most) return digits;
  const added = read(addedText(before, text));
  return added.length < before.length ? before : added.slice(0, most);
}

/** What was put behind or in front of a text: nothing if it went between, all if something of the text is gone. */
function addedText(before: string, text: string): string {
  if (text.startsWith(before)) return text.slice(before.length);
  if (text.endsWith(before)) return text.slice(0, -before.length);
  const { start, end } = sharedEnds(before, text);
  return start + end === before.length ? '' : text;
}

/** An amount while it is typed: "1.200.000". */
export const dottedDong = (digits: string): string => digits.replace(/\B(?=([0-9]{3})+$)/g, '.');

/**
 * What an edit has made of an amount that stood there with its dots, and where the cursor belongs once the new amount has
 * its own. A busy phone goes on from the text that it `told` last, and has not drawn the answer yet.
 */
export function editedDong(before: string, text: string, told = before): { digits: string; cursor: number } {
  const typed = [before, told]
    .map((one) => sharedEnds(one, text))
    .find(({ start, end }) => text.length - start - end <= 1);
  // only a pasted amount can have decimals: "15.00" is what deleting leaves
  const digits = (typed ? digitsOf(text) : dongDigitsOf(text)).replace(/^0+(?=[0-9])/, '');
  const digitsAhead = typed ? digitsOf(text.slice(text.length - typed.end)).length : 0;
  const cursor = dottedDong(digits).search(new RegExp(`(\\.?[0-9]){${digitsAhead}}$`));
  return { digits, cursor: Math.max(0, cursor) };
}
