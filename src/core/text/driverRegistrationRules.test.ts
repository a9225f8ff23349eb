/*
 * Checks the rules for a driver's age, birthday and contact address at their edges, with fixed
 * days instead of the phone's clock.
 */
import { expect, test } from '@jest/globals';
import { driverContactEmailError, driverRegistrationAgeError, parseKycDob } from './driverRegistrationRules';

// Someone born on 29 February turns 18 on 1 March in a year without that day. The upper limit
// includes the whole year in which the driver is 70.
test.each([
  // born          today         old enough, not too old
  ['2008-06-15', '2026-06-14', false],
  ['2008-06-15', '2026-06-15', true],
  ['2008-02-29', '2026-02-28', false],
  ['2008-02-29', '2026-03-01', true],
  ['1956-01-01', '2026-12-31', true],
  ['1956-01-01', '2027-01-01', false],
])('born %s, on %s: %s', (birthDate, today, allowed) => {
  expect(driverRegistrationAgeError(birthDate, today)).toBe(allowed ? null : 'Độ tuổi đăng ký từ 18 đến 70.');
});

test.each([
  ['1990-02-28T00:00:00Z', '1990-02-28'],
  ['1990–02–28', '1990-02-28'],
  ['28/2/1990', '1990-02-28'],
  [' 28 . 02 . 1990 ', '1990-02-28'],
  ['２８-02-1990', '1990-02-28'],
  ['1990-2-28', null],
  ['29/02/1990', null],
  ['31/04/1990', null],
  ['10/13/1990', null],
  ['00/01/1990', null],
  ['01/01/1899', null],
  ['31/12/2101', null],
  ['', null],
  [undefined, null],
])('the birthday %j reads as %s', (text, day) => {
  // An unreadable birthday gives null, which falls through to the last `null`.
  expect(parseKycDob(text)?.toISOString().slice(0, 10) ?? null).toBe(day);
});

test('a contact address may be of any domain, or missing', () => {
  // The last address has 251 + 5 = 256 characters, one more than allowed.
  const verdicts = ['', 'an@congty.com.vn', 'an@congty', 'a n@x.vn', `${'a'.repeat(251)}@x.vn`];
  expect(verdicts.map((text) => driverContactEmailError(text) === null)).toEqual([true, true, false, false, false]);
});
