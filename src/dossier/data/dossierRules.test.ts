import { expect, test } from '@jest/globals';
import type { DossierChange, DossierField } from '../fields/dossierRecords';
import { aDossier, aField } from '../fields/testDossier';
import { driverDossierSubmissionWasSaved } from './dossierSubmission';
import { withCurrentDriverOnboardingLabels } from './onboardingLabels';
import { receivingAccountCorrections, receivingAccountDraft } from './receivingAccount';

const change = (fieldKey: string, value: DossierChange['value']) => ({ fieldKey, fingerprint: 'before', value });

test.each<[string, DossierChange[], Partial<DossierField>, number, boolean]>([
  ['as it was sent', [change('address', '1 Lê Lợi')], { value: '1 Lê Lợi' }, 8, true],
  ['and refused since', [change('address', '1 Lê Lợi')], { value: '1 Lê Lợi', status: 'REJECTED' }, 9, true],
  ['withdrawn', [change('address', '')], { value: null }, 8, true],
  ['with digits as a number', [change('manufactureYear', '2020')], { value: 2020 }, 8, true],
  ['with photos in another order', [change('document:a', ['/1', '/2'])], { value: ['/2', '/1'] }, 8, false],
  ['from another send', [change('address', '1 Lê Lợi')], { value: '1 Lê Lợi', submittedRevision: 9 }, 9, false],
  ['in no newer revision', [change('address', '1 Lê Lợi')], { value: '1 Lê Lợi' }, 7, false],
  ['without any change', [], {}, 8, false],
])(
  'whether a send without an answer was saved, if the value is there %s',
  (_case, changes, field, revision, isSaved) => {
    const fields = [aField('fullName'), aField(changes[0]?.fieldKey ?? 'address', { submittedRevision: 8, ...field })];
    expect(driverDossierSubmissionWasSaved(aDossier(fields, { revision }), { revision: 7, changes })).toBe(isSaved);
  },
);

test('some labels and options are replaced by those of the app, and other fields stay as they are', () => {
  const fields = [
    aField('bikeVehicleClass', { value: null, approvedValue: 'SCOOTER' }),
    aField('seatCount', { options: [{ value: '6', label: '6 khách' }] }),
    aField('document:x', { documentKey: 'compulsoryCivilLiabilityInsurance', label: 'Bảo hiểm bắt buộc' }),
    aField('address', { label: 'Địa chỉ' }),
  ];
  const shown = withCurrentDriverOnboardingLabels(aDossier(fields)).fields;
  expect(shown.map(({ label }) => label)).toEqual(['Nhiên liệu', 'Số chỗ', 'Bảo hiểm TNDS', 'Địa chỉ']);
  expect(shown[0].options).toEqual([
    { value: 'SCOOTER', label: 'Xăng' },
    { value: 'ELECTRIC', label: 'Điện' },
  ]);
  expect(shown[1].options).toEqual([{ value: '6', label: '6 chỗ' }]);
  expect(shown[3]).toBe(fields[3]);
});

test('a bank form sends changed and refused fields, but none that may not change', () => {
  const view = aDossier([
    aField('bankName', { value: 'ACB', status: 'REJECTED' }),
    aField('bankAccount', { value: '12345678' }),
    aField('bankAccountHolder', { value: 'AN', editable: false }),
    aField('document:bankAccountQr', { value: ['/uploads/old.jpg'] }),
  ]);
  const draft = receivingAccountDraft(view);
  expect(draft).toEqual({ bankName: 'ACB', bankAccount: '12345678', bankAccountHolder: 'AN' });
  const sent = (typed: object, qrPath?: string) =>
    receivingAccountCorrections(view, { ...draft, ...typed }, qrPath).map(({ fieldKey, value }) => [fieldKey, value]);
  expect(sent({}, '/uploads/old.jpg')).toEqual([['bankName', 'ACB']]);
  expect(sent({ bankAccount: '87654321', bankAccountHolder: 'BÌNH' })).toEqual([
    ['bankName', 'ACB'],
    ['bankAccount', '87654321'],
    ['document:bankAccountQr', []],
  ]);
});
