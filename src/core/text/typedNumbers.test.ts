import { expect, test } from '@jest/globals';
import { digitsBehind, dongDigitsOf, dottedDong, editedDigits, editedDong } from './typedNumbers';

test.each([
  ['200000', '200000'],
  ['200.000đ', '200000'],
  ['200.000,00 đ', '200000'],
  ['200,000.00 VND', '200000'],
  ['1 200 000,5', '1200000'],
  ['1.200.000.', '1200000'],
  ['VND', ''],
  ['1.5 triệu', ''],
  ['500k', ''],
  ['1tr2', ''],
  ['thu 350.000 khi giao', '350000'],
  ['350.000 trả đủ', '350000'],
])('"%s" are %s dong', (text, digits) => {
  expect(dongDigitsOf(text)).toBe(digits);
});

test.each([
  ['typed', '1.500', '1.5000', '15.000|'],
  ['deleted at the end', '15.000', '15.00', '1.500|'],
  ['deleted in the middle', '1.250.000', '1.20.000', '12|0.000'],
  ['one of several zeros deleted', '1.50|0.000', '1.50.000', '15|0.000'],
  ['one of several zeros deleted at the end', '200.0|00', '200.00', '20.0|00'],
  ['one of several fives typed', '5|55', '5555', '5.5|55'],
  ['typed where the phone has not told of the cursor', '|1.500', '1.5700', '15.7|00'],
  ['a dot deleted', '15.000', '15000', '15|.000'],
  ['everything replaced by one key', '40.009.000', '4', '4|'],
  ['pasted with decimals over another amount', '150.000', '9.000,00 đ', '9.000|'],
  ['a zero ahead', '', '0500', '500|'],
  ['nothing left', '5', '', '|'],
])('an amount with dots: %s', (_edit, before, text, expected) => {
  const [ahead, behind = ''] = before.split('|');
  const { digits, cursor } = editedDong(ahead + behind, text, digitsBehind(0, behind));
  const shown = dottedDong(digits);
  expect(`${shown.slice(0, cursor)}|${shown.slice(cursor)}`).toBe(expected);
});

test.each([
  // shown    reported  then reported
  ['1.500', '15.00', '15.0', '150|'], // two backspaces in "15.000"
  ['2.000', '200.0', '200.05', '20.005|'], // two in "200.000", and a 5
  ['15.000', '1.5000', '9.000,00 đ', '9.000|'],
])('a busy phone shows %s, has reported %j and then reports %j', (shown, reported, text, expected) => {
  const { digits, cursor } = editedDong(shown, text, 0, reported);
  expect(`${dottedDong(digits).slice(0, cursor)}|${dottedDong(digits).slice(cursor)}`).toBe(expected);
});

test.each([
  // before          after the edit
  ['0071000425031', '0071000994386', '0071000994386'], // pasted over it
  ['0071000425031', '00710009943860071000425031', '00710009943860071000425031'], // pasted in front of it: the form refuses it
  ['', '0071 000-994.386', '0071000994386'],
  ['0071000425031', '0071000994386 Vietcombank', '0071000994386'],
  ['0071000425031', '0071000425031O', '0071000425031'], // a typed letter is ignored
  ['1234567890123456', '12345678901234567', '1234567890123456'], // one typed digit too many is ignored
  ['12345678901234567', '1234567890123456', '1234567890123456'], // a stored digit too many can be deleted
])('a field for 16 digits: %j, then %j: %s', (before, text, expected) => {
  expect(editedDigits(before, text, 16)).toBe(expected);
});
