import { expect, test } from '@jest/globals';
import { dongDigitsOf, dottedDong, editedDong } from './typedNumbers';

test.each([
  ['200000', '200000'],
  ['200.000đ', '200000'],
  ['200.000,00 đ', '200000'],
  ['200,000.00 VND', '200000'],
  ['1 200 000,5', '1200000'],
  ['1.200.000.', '1200000'],
  ['VND', ''],
])('"%s" are %s dong', (text, digits) => {
  expect(dongDigitsOf(text)).toBe(digits);
});

test.each([
  ['typed', '1.500', '1.5000', '15.000|'],
  ['deleted at the end', '15.000', '15.00', '1.500|'],
  ['deleted in the middle', '1.250.000', '1.20.000', '12|0.000'],
  ['a dot deleted', '15.000', '15000', '15|.000'],
  ['everything replaced by one key', '40.009.000', '4', '4|'],
  ['pasted with decimals over another amount', '150.000', '9.000,00 đ', '9.000|'],
  ['a zero ahead', '', '0500', '500|'],
  ['nothing left', '5', '', '|'],
])('an amount with dots: %s', (_edit, before, text, expected) => {
  const { digits, cursor } = editedDong(before, text);
  const shown = dottedDong(digits);
  expect(`${shown.slice(0, cursor)}|${shown.slice(cursor)}`).toBe(expected);
});
