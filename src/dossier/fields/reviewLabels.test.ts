/*
 * Checks the words that a screen shows for a field's value and for the state of its review.
 */
import { expect, test } from '@jest/globals';
import { driverReviewDisplayLabel, driverReviewValueLabel } from './reviewLabels';
import { aField, anEmptyField } from './testDossier';

// The number 6 finds its option because it is turned into the text '6' first. A motorbike class is
// looked up before the check for null, so null and the unknown JET both end as a dash. A day
// without two-digit parts is left as written.
test.each([
  [aField('seatCount', { value: 6, options: [{ value: '6', label: '6 chỗ' }] }), '6 chỗ'],
  [aField('bikeVehicleClass', { value: 'SCOOTER' }), 'Xăng'],
  [aField('bikeVehicleClass', { value: 'MANUAL' }), 'Xăng'],
  [aField('bikeVehicleClass', { value: 'ELECTRIC' }), 'Điện'],
  [aField('bikeVehicleClass', { value: 'JET' }), '—'],
  [aField('bikeVehicleClass', { value: null }), '—'],
  [aField('document:cccdFront', { value: [] }), '0 ảnh'],
  [aField('dateOfBirth', { input: 'date', value: '1990-07-04' }), '04/07/1990'],
  [aField('dateOfBirth', { input: 'date', value: '1990-7-4' }), '1990-7-4'],
  [aField('address', { value: '' }), '—'],
  [aField('manufactureYear', { value: 2021 }), '2021'],
])('%j reads %s', (field, text) => {
  expect(driverReviewValueLabel(field)).toBe(text);
});

// The note about the set appears only on a verified field; a refused one keeps its plain label. A
// field that was not sent asks for completion even if its status is VERIFIED.
test.each([
  [aField('licensePlate'), 'Đã xác minh'],
  [aField('document:licenseFront', { licenseBundlePending: true }), 'Đã xác minh · Chờ áp dụng cả bộ'],
  [aField('document:licenseBack', { licenseBundlePending: true, status: 'REJECTED' }), 'Không hợp lệ'],
  [anEmptyField('address', { status: 'VERIFIED' }), 'Chờ bổ sung'],
])('%j is marked %s', (field, text) => {
  expect(driverReviewDisplayLabel(field)).toBe(text);
});
