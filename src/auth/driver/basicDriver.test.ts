/*
 * Checks the rules behind the driver's sign-up without drawing a screen: recognising regions,
 * judging birthdays, validating each step, building the request and restoring a stored draft.
 * Nearly all cases start from one complete motorbike draft and change only what they are about.
 */
import { expect, test } from '@jest/globals';
import { driverApplicantBirthDateError } from './applicantInformation';
import {
  type BasicDriverDraft,
  basicDriverDraft,
  restoreBasicDriverDraft,
  validateBasicDriverStep,
} from './basicDriverDraft';
import { basicDriverPayload } from './basicDriverPayload';
import { registrationOperatingRegion } from './operatingRegions';

/**
 * Valid in both steps. The spaces around the name and after the email are deliberate: the payload
 * test expects them to be gone.
 */
const aDraft = (change: Partial<BasicDriverDraft> = {}): BasicDriverDraft => ({
  information: {
    fullName: ' Trần Văn Bình ',
    idNumber: '079090001234',
    dateOfBirth: '28/02/1990',
    gender: 'MALE',
    operatingProvince: 'TP Hồ Chí Minh',
  },
  email: 'binh@gmail.com ',
  referralCode: '',
  vehicleCategory: 'bike',
  bikeFuelType: 'GASOLINE',
  fuelType: null,
  passengers: null,
  ...change,
});
/**
 * `aDraft` replaces top-level fields whole, so a change to one personal field has to be merged
 * into the default information here.
 */
const withInformation = (change: Partial<BasicDriverDraft['information']>) =>
  aDraft({ information: { ...aDraft().information, ...change } });

// Accents, capitals and the dot in 'TP.' make no difference, and short names are known. A mere
// part such as 'Hồ Chí', or a city that is not offered, gives no region.
test.each([
  ['Sài Gòn', 'TP Hồ Chí Minh'],
  ['sai gon', 'TP Hồ Chí Minh'],
  ['TP. Hồ Chí Minh', 'TP Hồ Chí Minh'],
  ['HN', 'Hà Nội'],
  ['Hồ Chí', undefined],
  ['Đà Nẵng', undefined],
  ['', undefined],
])('the region of "%s"', (text, region) => {
  expect(registrationOperatingRegion(text)).toBe(region);
});

const AGE = 'Độ tuổi đăng ký từ 18 đến 70.';
const NO_DATE = 'Ngày sinh không hợp lệ.';
// Both age limits are tested to the day. With today at 2 November 2026, a birthday on 02/11/2008
// makes the driver exactly 18, and one on 03/11/1955 is still 70. A newborn has a valid date but
// the wrong age, while tomorrow's date is no valid birthday at all.
test.each([
  ['02/11/2008', null], // 18 today
  ['03/11/2008', AGE],
  ['03/11/1955', null], // 71 tomorrow
  ['02/11/1955', AGE],
  ['02/11/2026', AGE], // born today
  ['03/11/2026', NO_DATE],
  ['31/02/1990', NO_DATE],
  ['1/2/2000', NO_DATE],
  ['31/12/1899', NO_DATE],
])('a birthday on %s', (text, error) => {
  // Vietnam is 7 hours ahead of UTC, so 17:00 UTC on 1 November is 00:00 on 2 November there. Code
  // that took the day from UTC would be one day behind and fail these cases.
  const justAfterMidnightInVietnam = Date.parse('2026-11-01T17:00:00Z');
  expect(driverApplicantBirthDateError(text, justAfterMidnightInVietnam)).toBe(error);
});

// The lists are compared in order, so they also fix the order in which a step reports its errors.
// The motorbike case has a car's fuel filled in, which must not count as an answer.
test.each<[string, BasicDriverDraft, number, string[]]>([
  ['nothing chosen', basicDriverDraft(), 0, ['operatingProvince', 'vehicleCategory']],
  ['a car without its choices', aDraft({ vehicleCategory: 'car' }), 0, ['fuelType', 'passengers']],
  ['a motorbike without its fuel', aDraft({ bikeFuelType: null, fuelType: 'ELECTRIC' }), 0, ['bikeFuelType']],
  ['no personal information', basicDriverDraft(), 1, ['fullName', 'idNumber', 'dateOfBirth', 'gender', 'email']],
  ['11 digits', withInformation({ idNumber: '07909000123' }), 1, ['idNumber']],
  ['a short referral code', aDraft({ referralCode: 'ab1' }), 1, ['referralCode']],
  ['a blank referral code', aDraft({ referralCode: '  ' }), 1, []],
  ['a complete form', aDraft({ referralCode: 'ab12' }), 1, []],
])('%s', (_, draft, step, fields) => {
  expect(Object.keys(validateBasicDriverStep(draft, step))).toEqual(fields);
});

// Answers left over from the other vehicle must not reach the server, so the first draft is a
// motorbike that still has a car's fuel and passenger count.
test('only the chosen vehicle is sent, and everything in the format of the server', () => {
  const car: Partial<BasicDriverDraft> = { fuelType: 'ELECTRIC', passengers: 6 };
  expect(basicDriverPayload(aDraft({ ...car, referralCode: 'ab12' }), '0912345678', 'proof')).toEqual({
    phone: '0912345678',
    phoneVerificationProof: 'proof',
    email: 'binh@gmail.com',
    applicantInformation: {
      fullName: 'Trần Văn Bình',
      idNumber: '079090001234',
      dateOfBirth: '1990-02-28',
      gender: 'MALE',
      operatingProvince: 'TP Hồ Chí Minh',
    },
    vehicleType: 'BIKE',
    fuelType: 'GASOLINE',
    bikeVehicleClass: 'MANUAL',
    referralCode: 'AB12',
  });
  // The same answers, now sent as a car: fuel and passenger count are joined into the type
  // 'CAR_ELECTRIC_6', and the motorbike class is gone.
  const sent = basicDriverPayload(aDraft({ ...car, vehicleCategory: 'car' }), '0912345678', 'proof');
  expect(sent).toMatchObject({
    vehicleType: 'CAR_ELECTRIC_6',
    vehicleSelection: { fuelType: 'ELECTRIC', passengers: 6 },
  });
  expect(sent).not.toHaveProperty('bikeVehicleClass');
  // An empty gender throws instead of being sent.
  expect(() => basicDriverPayload(withInformation({ gender: '' }), '0912345678', 'proof')).toThrow();
});

// Going through JSON and back imitates storage and must give the same draft.
test('from a stored draft, everything that can be read is taken over', () => {
  expect(restoreBasicDriverDraft(JSON.parse(JSON.stringify(aDraft())))).toEqual(aDraft());
  // Values of the wrong shape or type count as absent, even the text '4' for a passenger count,
  // and restoring never throws.
  for (const stored of [undefined, null, 'text', 7, [], { information: 5, passengers: '4', vehicleCategory: 'boat' }]) {
    expect(restoreBasicDriverDraft(stored)).toEqual(basicDriverDraft());
  }
  // A draft that has a motorbike class but no fuel is read as gasoline. A region that isn't
  // offered is emptied, so the driver has to choose again.
  const older = { information: { fullName: 'An', operatingProvince: 'Đà Nẵng' }, bikeVehicleClass: 'SCOOTER' };
  expect(restoreBasicDriverDraft(older)).toMatchObject({
    information: { fullName: 'An', operatingProvince: '' },
    bikeFuelType: 'GASOLINE',
  });
});

// The later event wins. The code was edited at 200, so a link opened at 100 leaves it alone and
// one opened at 300 replaces it.
test('an invite link fills the code, unless the driver has changed it since', () => {
  const stored = { referralCode: 'TYPED1', referralEditedAt: 200 };
  expect(restoreBasicDriverDraft(stored, { code: 'INVITE', linkOpenedAt: 100 }).referralCode).toBe('TYPED1');
  expect(restoreBasicDriverDraft(stored, { code: 'INVITE', linkOpenedAt: 300 }).referralCode).toBe('INVITE');
});
