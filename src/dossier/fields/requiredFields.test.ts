/*
 * Checks when a field counts as filled, can block the driver, is missing or must be filled in. The
 * fields come from `aField`, which is approved and has a value, and `anEmptyField`, which is not
 * yet sent; each case overrides only what it is about.
 */
import { expect, test } from '@jest/globals';
import {
  currentDriverRegistrationFields,
  driverProfileFieldRequired,
  hasDriverReviewValue,
  isBlockingDriverReviewField,
  isMissingRequiredDriverReviewField,
} from './requiredFields';
import { aField, anEmptyField } from './testDossier';

// Photos are counted without the blanks, so three entries with one blank meet a minimum of two,
// and an empty list meets a minimum of zero. The number 0 is a value, unlike a blank text.
test.each([
  ['two photos and one blank of two', aField('document:x', { minImages: 2, value: ['/a', '/b', ' '] }), true],
  ['one photo and one blank of two', aField('document:x', { minImages: 2, value: ['/a', ' '] }), false],
  ['no photo of none', aField('document:x', { minImages: 0, value: [] }), true],
  ['a path in place of a list', aField('document:x', { value: '/a' }), false],
  ['a blank text', aField('address', { value: '  ' }), false],
  ['a number', aField('seatCount', { value: 0 }), true],
  ['nothing', aField('address', { value: null }), false],
])('%s: a value is given %s', (_, field, given) => {
  expect(hasDriverReviewValue(field)).toBe(given);
});

// Blocking and missing differ: the sent optional insurance blocks, but an optional field is never
// missing. The approved set is measured by its own minimum: one photo would fail `minImages` 4 but
// meets `approvedMinImages` 1. The flag `hasApprovedValue` alone is not enough, as the last case
// has no approved value behind it.
test.each([
  // field                                                                                      blocking, missing
  ['a required text', anEmptyField('address'), true, true],
  ['an optional text', anEmptyField('vehicleColor', { optional: true }), false, false],
  ['the tax code', anEmptyField('personalTaxCode'), false, false],
  ['a sent optional badge', aField('document:contractVehicleBadge', { optional: true }), false, false],
  ['a required badge', anEmptyField('document:contractVehicleBadge'), true, true],
  ['a sent optional insurance', aField('document:bikeInsurance', { optional: true }), true, false],
  [
    'a refused photo beside an approved one',
    anEmptyField('document:licenseFront', { hasApprovedValue: true, approvedValue: ['/a'], status: 'REJECTED' }),
    true,
    false,
  ],
  [
    'an approved set that had to be smaller',
    anEmptyField('document:x', { minImages: 4, hasApprovedValue: true, approvedValue: ['/a'], approvedMinImages: 1 }),
    true,
    false,
  ],
  ['an approved value that has gone', anEmptyField('address', { hasApprovedValue: true }), true, true],
])('%s: blocks the driver %s, is missing %s', (_, field, blocking, missing) => {
  expect(isBlockingDriverReviewField(field)).toBe(blocking);
  expect(isMissingRequiredDriverReviewField(field)).toBe(missing);
});

test('retired fields are left out, and the tax code is required', () => {
  const fields = [aField('driverLicenseNumber'), aField('personalTaxCode', { optional: true }), aField('email')];
  const current = currentDriverRegistrationFields(fields);
  // The licence number is gone, the order is kept, and the tax code differs from its original only
  // in `optional`.
  expect(current).toEqual([{ ...fields[1], optional: false }, fields[2]]);
});

test('both fields of the emergency contact are required as soon as one is filled', () => {
  const name = anEmptyField('emergencyName', { optional: true });
  const phone = aField('emergencyPhone', { optional: true });
  expect(driverProfileFieldRequired(name, [name, phone])).toBe(true);
  // A blank phone does not count as filled, and the filled email has no effect because it is not a
  // contact field.
  expect(driverProfileFieldRequired(name, [name, { ...phone, value: ' ' }, aField('email')])).toBe(false);
});
