import { expect, test } from '@jest/globals';
import { driverDossierGroupOf, driverFieldCancellationScope } from './dossierGroups';
import { driverDossierGuidanceContent, driverDossierSampleKeys } from './dossierGuides';
import { aField } from './testDossier';

test.each([
  [aField('document:cccdFront', { group: 'additional' }), 'identity'],
  [aField('portrait', { documentKey: 'portraitWaist' }), 'portrait'],
  [aField('document:bankAccountQr', { group: 'payment' }), 'bank'],
  [aField('document:voluntaryInsurance', { group: 'vehicle' }), 'insurance'],
  [aField('document:trailerPaper', { group: 'vehicle' }), 'vehicle'],
  [aField('vehicleDocumentStatus', { group: 'vehicle' }), 'ownership'],
  [aField('operatingProvince', { group: 'vehicle' }), 'vehicle'],
  [aField('personalTaxCode', { group: 'payment' }), 'identity'],
  [aField('bankBranch', { group: 'payment' }), 'additional'],
  [aField('temporaryAddress'), 'identity'],
  [aField('emergencyPhone'), 'personal'],
  [aField('invented', { group: 'newer' as never }), 'additional'],
])('%j belongs to %s', (field, group) => {
  expect(driverDossierGroupOf(field)).toBe(group);
});

test('fields that are changed together are withdrawn together', () => {
  expect(driverFieldCancellationScope('seatCount')).toEqual(['fuelType', 'seatCount', 'bikeVehicleClass']);
  expect(driverFieldCancellationScope('document:bankAccountQr')).toContain('bankAccount');
  expect(driverFieldCancellationScope('licensePlate')).toEqual(['licensePlate']);
});

test('the bundle of a cooperative has the samples of its papers, each once', () => {
  const fields = ['document:coopMemberPayment', 'document:cooperativeBundle', 'cooperativeTaxCode'].map((key) =>
    aField(key),
  );
  expect(driverDossierSampleKeys(fields)).toEqual([
    'coopMemberPayment',
    'coopRegistrationCert',
    'coopTransportConfirm',
  ]);
});

test('the sentences of a guide are one text', () => {
  expect(driverDossierGuidanceContent('portrait').text).toBe(
    'Chụp chính diện, thấy rõ khuôn mặt và vai, trang phục gọn gàng. Không đeo kính tối màu, đội mũ hoặc che mặt.',
  );
});
