import { sharedEnds } from './sharedEnds';

/** Numbers are pasted with dots, spaces and units. */
export const digitsOf = (text: string): string => text.replace(/[^0-9]/g, '');

/** The digits of an amount in whole dong. Banks write it with decimals ("200.000,00 đ"), which are no part of it. */
export const dongDigitsOf = (text: string): string => digitsOf(text.replace(/[.,][0-9]{1,2}(?=[^0-9]*$)/, ''));

/** An amount while it is typed: "1.200.000". */
export const dottedDong = (digits: string): string => digits.replace(/\B(?=([0-9]{3})+$)/g, '.');

/**
 * What an edit has made of an amount that stood there with its dots, and where the cursor belongs once the new amount has
 * its own.
 */
export function editedDong(before: string, text: string): { digits: string; cursor: number } {
  const { start, end } = sharedEnds(before, text);
  const isPasted = text.length - start - end > 1; // only then can it have decimals: "15.00" is what deleting leaves
  const digits = (isPasted ? dongDigitsOf(text) : digitsOf(text)).replace(/^0+(?=[0-9])/, '');
  const digitsAhead = isPasted ? 0 : digitsOf(text.slice(text.length - end)).length;
  const cursor = dottedDong(digits).search(new RegExp(`(\\.?[0-9]){${digitsAhead}}$`));
  return { digits, cursor: Math.max(0, cursor) };
}
