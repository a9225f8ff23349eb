import { expect, test } from '@jest/globals';
import {
  editedContactPhone,
  editedNationalInput,
  filterContactPhoneDigits,
  formatVietnamPhone,
  hasRiderContactPhone,
  isValidAuthPhone,
  isValidRegistrationPhone,
  limitVietnamPhoneNationalInput,
  vietnamPhoneFromNational,
} from './vietnamPhone';

test.each([
  // typed or pasted        contact field  behind "+84"
  ['0912345678', '0912345678', '912345678'],
  ['+84 912 345 678', '0912345678', '912345678'],
  [' +84(0)912.345.678', '0912345678', '912345678'],
  ['84 0912345678', '0912345678', '912345678'],
  ['84912345678', '0912345678', '912345678'],
  ['8491234567', '8491234567', '849123456'], // ten digits: could be a number of its own
  ['0084912345678', '0084912345', '084912345'],
  ['91234567890', '9123456789', '912345678'],
  ['+84', '0', ''],
  ['٠٩١٢ số', '', ''],
])('%j reads as %j and %j', (typed, contact, national) => {
  expect([filterContactPhoneDigits(typed), limitVietnamPhoneNationalInput(typed)]).toEqual([contact, national]);
});

test.each([
  // stood there  then the field has         contact field  behind "+84"
  ['09', '090912345678', '0912345678', '912345678'],
  ['90', '90+84 912 345 678', '0912345678', '912345678'],
  ['901234567', '9012345670912222333', '0912222333', '912222333'],
  ['901234567', '0912222333901234567', '0912222333', '912222333'],
  ['809684301', '809684301952310821', '952310821', '952310821'], // not 0195231082
  ['977777777', '9777091234567877777', '0912345678', '912345678'],
  ['901000001', '9010+84 912 345 67000001', '0912345670', '912345670'],
  ['901000001', '9010091234567000001', '0912345670', '912345670'], // not 0091234567, nor 9123456700
  ['', 'Ba 2: 0912345678', '0912345678', '912345678'],
  // over a selected part
  ['901234567', '90098765432167', '0987654321', '987654321'],
  ['901234567', '90+84 987 654 3214567', '0987654321', '987654321'],
  ['901234567', '90123098765432367', '0987654323', '987654323'], // its end is like that of the selected part
  ['0901111111', '0912345678 - 12 Lê Lợi', '0912345678', '912345678'],
])('a whole number takes the place of the one there: %j, then %j', (before, text, contact, national) => {
  expect([editedContactPhone(before, text), editedNationalInput(before, text)]).toEqual([contact, national]);
});

test('the first digit of a number behind "+84" can be corrected before a 0', () => {
  const deleted = editedNationalInput('901234567', '01234567');
  expect(deleted).toBe('01234567');
  expect(editedNationalInput(deleted, `7${deleted}`)).toBe('701234567');
});

test('whoever types the country code once more behind "+84" sees a number that is not complete, then theirs', () => {
  const shown = [''];
  for (const digit of '84912345678') shown.push(editedNationalInput(shown.at(-1) ?? '', shown.at(-1) + digit));
  expect(shown.slice(-2)).toEqual(['8491234567', '912345678']);
  expect(vietnamPhoneFromNational('8491234567')).toBeNull();
});

test.each([
  [' 0912345678 ', true],
  ['091234567', false],
  ['09123456789', false],
  ['+84912345678', false],
  ['0912 345 678', false],
  ['0912345678\n0', false],
])('%j is a phone number: %s', (text, valid) => {
  expect([isValidAuthPhone(text), isValidRegistrationPhone(text)]).toEqual([valid, valid]);
});

test('nine digits behind "+84" make the number that screens show', () => {
  expect(vietnamPhoneFromNational('912345678')).toBe('0912345678');
  expect(vietnamPhoneFromNational('0912345678')).toBe('0912345678');
  expect(['91234567', '9123456789', '91234567a'].map(vietnamPhoneFromNational)).toEqual([null, null, null]);
  expect(formatVietnamPhone('0912345678')).toBe('+84 912 345 678');
  expect(formatVietnamPhone('1900')).toBe('+84 1900');
});

test('a number with "00" and its country code, cut to length, is nobody\'s', () => {
  expect(isValidRegistrationPhone(filterContactPhoneDigits('0084 912 345 678'))).toBe(false);
  expect(vietnamPhoneFromNational(limitVietnamPhoneNationalInput('0084 912 345 678'))).toBeNull();
});

test('a rider without a full phone cannot be called', () => {
  expect([undefined, null, '', '091234567', '+84912345678', '0912345678'].map(hasRiderContactPhone)).toEqual([
    false,
    false,
    false,
    false,
    false,
    true,
  ]);
});
