import { expect, test } from '@jest/globals';
import { dossierPhotoSlots, driverDocumentPhotoCountError, hasLegacyDossierPhotos } from './documentPhotoPolicy';
import { registrationPhotoSlots } from './registrationPhotoSlots';
import { aField } from './testDossier';

const photos = (count: number) => Array.from({ length: count }, (_, index) => `/uploads/${index}.jpg`);
const slots = (count: number) => photos(count).map((value) => ({ value, display: value }));
const noPhoto = { value: '', display: '' };

test.each([
  ['carVehiclePhotos', 3, 'Cần đủ 4 ảnh.'],
  ['bikeVehiclePhotos', 5, 'Mục này nhận tối đa 4 ảnh.'],
  ['carVehiclePhotos', 0, null],
  ['cooperativeBundle', 5, null],
  ['healthCert', 1, null],
  ['healthCert', 7, 'Mục này nhận tối đa 6 ảnh.'],
  ['aNewerDocument', 2, 'Mục này nhận tối đa 1 ảnh.'],
])('%s with %i photos: %s', (documentKey, count, error) => {
  expect(driverDocumentPhotoCountError(documentKey, photos(count))).toBe(error);
});

test('a form has a place for each photo, and keeps the places of a larger set', () => {
  const vehicle = aField('document:carVehiclePhotos');
  const [front, , left] = slots(3);
  expect(dossierPhotoSlots(vehicle, [front, null, left])).toEqual([front, noPhoto, left, noPhoto]);

  const registration = aField('document:vehicleRegistrationCert');
  expect(dossierPhotoSlots(registration, slots(8))).toHaveLength(8);
  expect(hasLegacyDossierPhotos(registration, slots(8))).toBe(true);
  expect(hasLegacyDossierPhotos(registration, [...slots(6), noPhoto, noPhoto])).toBe(false);
});

test.each([
  ['carVehiclePhotos', ['/a', ' ', '/c'], ['/a', '', '/c', '']], // the third is the left side
  ['cccdFront', ['/a', ' ', '/c'], ['/a', '/c']],
  ['carVehiclePhotos', ' /a ', ['/a', '', '', '']],
  ['bikeVehiclePhotos', photos(5), photos(5)],
  ['bikeVehiclePhotos', null, ['', '', '', '']],
])('%s stored as %j fills the places %j', (documentKey, value, places) => {
  expect(registrationPhotoSlots(documentKey, value)).toEqual(places);
});
