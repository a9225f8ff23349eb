import { expect, test } from '@jest/globals';
import {
  editedContactPhone,
  editedNationalInput,
  filterPhoneDigits,
  formatVietnamPhone,
  hasRiderContactPhone,
  isValidAuthPhone,
  isValidRegistrationPhone,
  limitVietnamPhoneNationalInput,
  nationalInputFault,
  vietnamPhoneFromNational,
} from './vietnamPhone';

test.each([
  // typed or pasted        its digits       behind "+84"
  ['0912345678', '0912345678', '912345678'],
  ['+84 912 345 678', '0912345678', '912345678'],
  [' +84(0)912.345.678', '0912345678', '912345678'],
  ['84 0912345678', '0912345678', '912345678'],
  ['84912345678', '0912345678', '912345678'],
  ['8491234567', '8491234567', '849123456'], // ten digits may be a number that begins with 84
  ['+84', '0', ''],
  ['٠٩١٢ số', '', ''],
])('%j reads as %j and %j', (typed, digits, national) => {
  expect([filterPhoneDigits(typed), limitVietnamPhoneNationalInput(typed)]).toEqual([digits, national]);
});

test.each([
  // before       after the edit             contact field  behind "+84"
  ['1', '0912345671', '0912345671', '912345671'], // a suggestion replaces the typed digits
  ['09', '090912345678', '0912345678', '912345678'],
  ['90', '90+84 912 345 678', '0912345678', '912345678'],
  ['901234567', '9012345670912222333', '0912222333', '912222333'],
  ['901234567', '0912222333901234567', '0912222333', '912222333'],
  ['901000001', '9010091234567000001', '0912345670', '912345670'], // not 0091234567
  ['', 'Ba 2: 0912345678', '0912345678', '912345678'],
  ['', '0084 912 345 678', '0912345678', '912345678'],
  ['0901111111', '0912345678 - 12 Lê Lợi', '0912345678', '912345678'],
  // not a complete number: it stays as it is, and the form refuses it
  ['901234567', '90098765432167', '90098765432167', '90098765432167'],
])('a complete number replaces the former one: %j, then %j', (before, text, contact, national) => {
  expect([editedContactPhone(before, text), editedNationalInput(before, text)]).toEqual([contact, national]);
});

test('the first digit of a number behind "+84" can be corrected before a 0', () => {
  const deleted = editedNationalInput('901234567', '01234567');
  expect(deleted).toBe('01234567');
  expect(editedNationalInput(deleted, `7${deleted}`)).toBe('701234567');
});

test.each([
  // before, typed, then shown
  ['', '84912345678', '8491234567'], // the country code again
  ['', '0843345678', '843345678'],
  ['', '084334567855', '8433456785'], // the last key was counted twice
  ['843345678', '0912345678', '8433456780'], // behind a remembered number
  ['912345678', '55', '912345678'],
])('behind "+84" and %j, typing %s never makes the number of somebody else', (before, keys, expected) => {
  const shown = [...keys].reduce((text, key) => editedNationalInput(text, text + key), before);
  expect(shown).toBe(expected);
  const isWhole = vietnamPhoneFromNational(shown) !== null;
  expect(nationalInputFault(shown) === undefined).toBe(isWhole); // if the button is disabled, a text says why
});

test.each(['0912345678', '84912345678', '+84912345678', '0084912345678'])(
  'a contact typed as %s is called at 0912345678',
  (keys) => {
    expect([...keys].reduce((text, key) => editedContactPhone(text, text + key), '')).toBe('0912345678');
  },
);

test.each([
  [' 0912345678 ', true],
  ['091234567', false],
  ['09123456789', false],
  ['+84912345678', false],
  ['0912 345 678', false],
  ['0912345678\n0', false],
  ['0084912345', true], // an older version cut off and stored such numbers: the contact's name must stay editable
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
