import { expect, test } from '@jest/globals';
import { digitsBehind, dongDigitsOf, dottedDong, editedDigits, editedDong, editedPlainDong } from './typedNumbers';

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
  // shown    told     then
  ['1.500', '15.00', '15.0', '150|'], // two backspaces in "15.000"
  ['2.000', '200.0', '200.05', '20.005|'], // two in "200.000", and a 5
  ['15.000', '1.5000', '9.000,00 đ', '9.000|'],
])('a busy phone shows %s, has told %j and tells %j', (shown, told, text, expected) => {
  const { digits, cursor } = editedDong(shown, text, 0, told);
  expect(`${dottedDong(digits).slice(0, cursor)}|${dottedDong(digits).slice(cursor)}`).toBe(expected);
});

test.each([
  ['typed', '12345', '123456', '123456'],
  ['corrected in the middle', '12356', '123456', '123456'],
  ['one too many behind', '123456', '1234567', '123456'],
  ['one too many in the middle', '123456', '1293456', '123456'],
  ['two too many, typed before the phone has refused the first', '123456', '12345678', '123456'],
  ['two typed before the phone has drawn the first, one too many', '12345', '1234567', '123456'],
  ['a stored number that is too long, shortened at its end', '123456789', '12345678', '12345678'],
  ['a stored number that is too long, shortened in the middle', '123456789', '12356789', '12356789'],
  ['a whole code suggested behind a begun one', '12', '12123456', '123456'],
  ['a whole code behind another', '654321', '654321123456', '123456'],
  ['a whole code in front of another', '654321', '123456654321', '123456'],
  ['a whole code into another', '654321', '654123456321', '123456'],
  ['a whole code into another, where 123454 or 412345 may be meant', '654321', '654123454321', ''],
  ['a whole code over a part of another: which digits are new cannot be told', '654321', '6512345621', ''],
  ['a selection replaced', '654321', 'Mã 123456', '123456'],
  ['a phone number into the empty field', '', '0912345678', '091234'],
  ['a long text into the empty field', '', '123456 (5 phút)', '123456'],
])('a field for six digits: %s', (_edit, before, text, expected) => {
  expect(editedDigits(before, text, 6)).toBe(expected);
});

test.each([
  // stood there     then the field has
  ['0071001234567', '00710012345671903334445', '1903334445'],
  ['0071001234567', '19033344450071001234567', '1903334445'],
  ['12345678', '123456781903334445', '1903334445'],
  ['1903', '19031903334445', '1903334445'], // begun, then pasted
  ['1903', '1903334445678', '1903334445678'], // pasted over it, or its rest behind it
  ['0', '0071001234567', '0071001234567'],
  ['97042292', '9704229200001234', '9704229200001234'], // in two pieces
  ['0071001234567', '0071998877665', '0071998877665'],
  ['0071001234567', '00710012345678', '00710012345678'],
])('a bank account, %s, becomes %s: %s', (before, text, expected) => {
  expect(editedDigits(before, text, 16)).toBe(expected);
  expect(editedDigits(before, text, 24, { longest: 16 })).toBe(expected); // longer ones can be typed
});

test.each([
  // stood there     then the field has
  ['', 'STK 0123456789 MB Bank, chuyển 50k', '0123456789'],
  ['', 'TK 2: 0123456789', '0123456789'],
  ['', '0123456789 (MB CN 3)', '0123456789'],
  ['', 'stk 0123 456 789 50k nhé', '0123456789'],
  ['', '0123.456.789 - 500.000đ', '0123456789'],
  ['', 'STK: 1903 3344 4501 23 Techcombank', '19033344450123'],
  ['', 'STK 0123456789 ĐT 0912345678', ''],
  ['', 'STK 0123456789 2 Lê Lợi', ''], // 01234567892 may be meant
  ['', 'VCB 007.100.1234567 Nguyễn Văn A', '0071001234567'],
  ['', 'VCB  0371  000  456  789 VND', '0371000456789'],
  ['', 'Sacombank 060 123456789', '060123456789'],
  ['', 'STK 1903 3344 4501 23 ngân hàng Techcombank', '19033344450123'],
  ['', 'MB 0912 345 678 Triệu Thị B', '0912345678'], // no 678 million
  ['', 'TK 0071001234567 VND', '0071001234567'],
  ['', 'TK 0071001234567 VND, ĐT 0912345678', ''],
  ['', 'MB 0912 345 678 500.000₫', '0912345678'],
  ['', '0123456789, 500 000₫', '0123456789'],
  ['', '0912345678 2 triệu, 12:05 12/05', '0912345678'],
  ['', '12:05 0912 345 678 mb', '0912345678'],
  ['', 'Tran Thi B\n0912 345 678\n12 Le Loi', '0912345678'],
  ['', 'MB 0912 345 678 2 Lê Lợi', ''],
  ['', 'MB 0912 345 678 100 nha', ''],
  ['', 'ACB 216 789 549 50000 nhé', ''],
  ['', 'VCB 0071 001 234567 0912345678', ''],
  ['', 'Thẻ 9704229200001234567', ''],
  ['', 'TK 2: 01234', '201234'], // the field refuses it
  ['0071001234567', 'TK 2: 0123456789', '0123456789'],
  ['0071001234567', '0071001234567TK 2: 0123456789', '0123456789'],
  ['0071001234567', 'TK 2: 0123456789 MB0071001234567', '0123456789'],
  ['0123', '0123STK 0123456789 MB 2', '0123456789'],
  ['0123', '0123 456 789 MB', '0123456789'], // its rest
  ['0', '0123456789 MB 2', ''], // 123456789 behind the 0, or all of it over the 0
  ['0123456789', '0123456789 MB 2', '0123456789'], // the same once more
  ['0123456789', '01234x56789', '0123456789'], // a letter on a keyboard
])('a bank account pasted with its message, %j, then %j: %j', (before, text, expected) => {
  expect(editedDigits(before, text, 16, { shortest: 8 })).toBe(expected);
});

test.each([
  ['Cấp ngày 12/05/2021. Số 079088004321', '079088004321'],
  ['CCCD 079 088 004 321 cấp 12-05-2021', '079088004321'],
  ['079088004321 sinh 1988, ĐT 0912345678', '079088004321'],
  ['CCCD 07908800432', '07908800432'], // one is missing
])('an identity number pasted with its message, %j: %s', (text, expected) => {
  expect(editedDigits('', text, 12)).toBe(expected);
});

test.each([
  ['an account for a withdrawal', 'Vietcombank 0071 000 123456', 24, { shortest: 6, longest: 16 }, '0071000123456'],
  ['the tax code of a branch', 'MST: 0312345678-001', 13, { shortest: 10 }, '0312345678001'],
  ['a one-time code', 'Ma: 1 2 3 4 5 6 (60s)', 6, {}, '123456'],
])('%s, a part of which has a fitting length: %j', (_number, text, most, options, expected) => {
  expect(editedDigits('', text, most, options)).toBe(expected);
});

test.each([
  ['1', '1.5', '15'], // the first keys of 1.500.000, on a busy phone
  ['1500000', '1.500.000,00 đ', '1500000'],
  ['200000', '200000,00', '200000'],
])('an amount without dots, %s, becomes %s: %s dong', (before, text, digits) => {
  expect(editedPlainDong(before, text)).toBe(digits);
});
