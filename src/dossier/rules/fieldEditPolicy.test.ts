/*
 * Checks the rules for editing, opening, first filling and updating a profile field, and for
 * choosing the fields that share a popup. The cases are tables: a row builds a field, overrides
 * the properties that matter, and states the expected answer. The rules build on one another,
 * since opening, filling and updating all ask `canEditDriverProfileField`, so a change there can
 * move several columns at once. The fields shared by the popup cases are only read.
 */
import { describe, expect, test } from '@jest/globals';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import {
  canEditDriverProfileField,
  canOpenDriverProfileField,
  canSupplementDriverProfileField,
  canUpdateDriverPersonalField,
  driverProfileFieldsWithEditPolicy,
  driverProfilePopupFields,
} from './fieldEditPolicy';

/**
 * Both properties matter: the portrait lock and the rule for first filling also read `submitted`,
 * while withdrawing a change looks at the status alone.
 */
const waiting = { status: 'SUBMITTED', submitted: true } as const;

// An approved plate needs `editEnabled` because its key is a fixed one. An approved address stays
// editable, yet its update is false: once verified, only freed identity fields and contact fields
// are offered there.
test.each([
  // field                                                                             edit,  open,  update
  ['the phone, always', aField('phone', { editable: false }), true, true, false],
  ['what the server locks', aField('address', { editable: false }), false, false, false],
  ['an approved address', aField('address'), true, true, false],
  ['an approved plate', aField('licensePlate'), false, false, false],
  ['an approved plate that was freed', aField('licensePlate', { editEnabled: true }), true, true, false],
  ['an approved name that was freed', aField('fullName', { editEnabled: true }), true, true, true],
  ['an approved emergency phone', aField('emergencyPhone'), true, true, true],
  ['a refused text', aField('address', { status: 'REJECTED' }), true, true, true],
  ['a waiting text', aField('address', { ...waiting, editable: false }), false, false, false],
  [
    'a waiting text that can be withdrawn',
    aField('address', { ...waiting, editable: false, cancelFieldKeys: ['address'] }),
    false,
    true,
    false,
  ],
  [
    'a waiting portrait',
    aField('document:portraitWaist', { ...waiting, cancelFieldKeys: ['document:portraitWaist'] }),
    false,
    false,
    false,
  ],
  ['a refused portrait', aField('document:portraitWaist', { status: 'REJECTED' }), true, true, true],
  ['a locked e-mail address', aField('email', { editable: false }), false, true, false],
])('%s: edit %s, open %s, update %s', (_, field, edit, open, update) => {
  expect(canEditDriverProfileField(field)).toBe(edit);
  // The withdrawable text shows why opening is a separate answer: `editable: false` rules out
  // editing, but SUBMITTED with one cancel key still opens it. The portrait is excluded from that
  // path.
  expect(canOpenDriverProfileField(field)).toBe(open);
  expect(canUpdateDriverPersonalField(field)).toBe(update);
});

// An approved value counts only if it is not blank, so '1 Lê Lợi' blocks filling and '' does not.
// A non-empty `cancelFieldKeys` blocks it whatever key it holds, hence the arbitrary 'x'.
test.each([
  ['an empty text', anEmptyField('temporaryAddress'), true],
  ['blanks', anEmptyField('temporaryAddress', { value: '  ' }), true],
  ['no photos', anEmptyField('document:healthCert'), true],
  ['an empty text that waits', anEmptyField('temporaryAddress', waiting), false],
  ['an empty text that can be withdrawn', anEmptyField('temporaryAddress', { cancelFieldKeys: ['x'] }), false],
  ['an approved value', anEmptyField('address', { hasApprovedValue: true, approvedValue: '1 Lê Lợi' }), false],
  ['an approved nothing', anEmptyField('address', { hasApprovedValue: true, approvedValue: '' }), true],
])('%s can be filled for the first time: %s', (_, field, expected) => {
  expect(canSupplementDriverProfileField(field)).toBe(expected);
});

test('the policy changes only fields that may not be edited, and nothing more if it is applied again', () => {
  const fields = [aField('licensePlate'), aField('address')];
  const once = driverProfileFieldsWithEditPolicy(fields);
  expect(once).toEqual([{ ...fields[0], editable: false }, fields[1]]);
  // `toBe` compares identity: a field whose `editable` already agrees with the policy is returned
  // itself, not as a copy.
  expect(once[1]).toBe(fields[1]);
  expect(driverProfileFieldsWithEditPolicy(once)).toEqual(once);
});

describe('fields that are edited together in a popup', () => {
  // `licensePlate` is listed on purpose. It lies outside the cancellation scope of `seatCount`, so
  // the popup for the seats must leave it out.
  const withdrawable = { ...waiting, cancelFieldKeys: ['fuelType', 'seatCount', 'licensePlate'] };
  const seats = aField('seatCount', withdrawable);
  const name = aField('emergencyName');
  const whole = aDossier([aField('fuelType'), seats, aField('licensePlate'), name, aField('emergencyPhone')]);

  // A popup is all or nothing: if one of the expected fields is absent from the dossier, the
  // result is null and not a shorter list. The bank row is null despite its cancel key because
  // `fitsPopup` is asked first.
  test.each([
    ['fullName', aField('fullName'), whole, ['fullName']],
    ['emergencyName', name, whole, ['emergencyName', 'emergencyPhone']],
    ['emergencyName without an application', name, { ...whole, source: 'legacy' as const }, null],
    ['emergencyName alone', name, aDossier([name]), null],
    ['the vehicle kind', seats, whole, ['fuelType', 'seatCount']],
    ['a part of the vehicle kind', seats, aDossier([seats]), null],
    ['the ownership', aField('vehicleDocumentStatus'), whole, null],
    ['a photo', aField('document:licenseFront'), whole, null],
    ['the bank', aField('bankName', { ...waiting, cancelFieldKeys: ['bankName'] }), whole, null],
    ['a retired field', aField('driverLicenseNumber'), whole, null],
  ])('%s', (_, field, view, expected) => {
    // Optional chaining turns a null result into undefined; `?? null` turns it back, so one
    // assertion serves both outcomes.
    expect(driverProfilePopupFields(view, field)?.map(({ key }) => key) ?? null).toEqual(expected);
  });
});
