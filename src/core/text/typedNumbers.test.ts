import { expect, test } from '@jest/globals';
import { dongDigitsOf } from './typedNumbers';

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
