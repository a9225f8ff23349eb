import { expect, test } from '@jest/globals';
import type { ContactVerification } from '@/account/contact/useContactVerification';
import type { DossierField } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { dossierReviewRows, reviewText } from './dossierReviewRows';
import { expiryText, hasTwoVersions, shownVersion } from './reviewVersions';

const waiting = (key: string, values: Partial<DossierField> = {}) =>
  aField(key, { value: 'new', status: 'SUBMITTED', hasApprovedValue: true, approvedValue: 'old', ...values });
const refused = (key: string) => waiting(key, { status: 'REJECTED', reason: 'Chưa rõ.' });
const noChanges: ContactVerification = { status: () => undefined, value: () => undefined, phoneReviewWarning: false };

const inSection = (field: DossierField) => reviewText(field, aDossier([field]), null);
const inPersonalData = (field: DossierField, contact = noChanges) => reviewText(field, aDossier([field]), contact);

test.each([
  ['a new number', waiting('idNumber'), 'Đang sử dụng: old', 'Đề nghị: new · Chờ xác minh', 'submitted'],
  [
    'its approved part, while others wait',
    waiting('idNumber', { status: 'VERIFIED', identityBundlePending: true }),
    'Đang sử dụng: old',
    'Đề nghị: new · Đã xác minh · Chờ áp dụng cả bộ',
    'submitted',
  ],
  [
    'a first number',
    aField('idNumber', { value: 'new', status: 'SUBMITTED' }),
    'Chưa có bản đang sử dụng',
    'Đề nghị: new · Chờ xác minh',
    'submitted',
  ],
  ['a refused address', refused('address'), 'new', undefined, 'rejected'],
  [
    'an approved tax code of the cooperative',
    aField('cooperativeTaxCode', { group: 'cooperative', value: '1', hasApprovedValue: true, approvedValue: '1' }),
    '1',
    undefined,
    'verified',
  ],
  ['nothing yet', anEmptyField('address'), '—', undefined, 'missing'],
  [
    'a value taken out',
    aField('temporaryAddress', { value: '', status: 'SUBMITTED', removalRequested: true }),
    'Yêu cầu gỡ thông tin',
    undefined,
    'submitted',
  ],
])('a section shows %s', (_, field, value, proposal, status) => {
  expect(inSection(field)).toMatchObject({ value, status });
  expect(inSection(field).proposal).toBe(proposal);
});

test('the personal data show the value in use, and beside it the pending one', () => {
  expect(inPersonalData(refused('gender'))).toMatchObject({ value: 'old', status: 'rejected' });
  expect(inPersonalData(waiting('fullName'))).toMatchObject({ value: 'old', pendingValue: 'new' });
  expect(inPersonalData(anEmptyField('gender'))).toMatchObject({ value: '—', caption: 'Cần bổ sung' });
});

test('phone number and e-mail address show the state of their own change', () => {
  const changing: ContactVerification = {
    ...noChanges,
    status: (kind) => (kind === 'phone' ? 'submitted' : 'changed'),
    value: (kind) => `${kind} now`,
  };
  expect(inPersonalData(aField('phone'), changing)).toMatchObject({ value: 'phone now', caption: 'Đang xác minh' });
  expect(inPersonalData(aField('email'), changing)).toMatchObject({ caption: 'Chưa xác minh', action: 'Xác minh' });
  expect(inPersonalData(anEmptyField('phone'))).toMatchObject({ value: '—', status: 'missing' });
  expect(inPersonalData(aField('phone')).status).toBeUndefined();
});

test('a document shows until when the copy in use is valid, and a second copy only if that is newer', () => {
  const insurance = aField('document:compulsoryCivilLiabilityInsurance', {
    value: ['/uploads/1.jpg'],
    hasApprovedValue: true,
    approvedValue: ['/uploads/1.jpg'],
    approvedExpiresAt: '2026-05-01',
    approvedInsuranceExpired: true,
  });
  expect(hasTwoVersions(insurance)).toBe(false);
  expect(expiryText(insurance)).toBe('Đã hết hạn: 01/05/2026');

  const renewed = { ...insurance, value: ['/uploads/2.jpg'], status: 'SUBMITTED' } as const;
  expect(hasTwoVersions({ ...renewed, value: [...renewed.value] })).toBe(true);
  expect(shownVersion({ ...renewed, value: [...renewed.value] }, false).value).toEqual(['/uploads/1.jpg']);
  expect(expiryText(aField('document:licenseFront', { expiresAt: '2030-01-01' }))).toBeNull();
});

test('the emergency contact is one row, in the place of its first part', () => {
  const part = (key: string, value: string, status: DossierField['status']) =>
    aField(key, { value, status, optional: true });
  const view = aDossier([
    part('emergencyName', 'Trần Thị Hoa', 'VERIFIED'),
    part('emergencyPhone', '0908111222', 'SUBMITTED'),
    part('emergencyRelationship', 'Mẹ', 'VERIFIED'), // only older dossiers have it
    aField('gender'),
    aField('phone'),
  ]);
  const rows = dossierReviewRows(view, { kind: 'personal' });
  expect(rows.map(({ field }) => field.key)).toEqual(['phone', 'gender', 'emergencyName']);
  expect(rows[2].contact).toEqual({ value: 'Trần Thị Hoa\n0908111222\nMẹ', state: 'pending' });
});

test.each<[string, Partial<DossierField>, Partial<DossierField>, object]>([
  ['waits for review', { value: 'Ba' }, { value: '02' }, { state: 'pending', pendingValue: 'Ba · 02' }],
  ['removes the contact', { value: '' }, { value: '' }, { state: 'pending', pendingValue: 'Gỡ người liên hệ' }],
  [
    'was refused in part',
    { value: 'Mẹ', status: 'VERIFIED' },
    { value: '02', status: 'REJECTED' },
    { state: 'rejected', refusedValue: '02' },
  ],
])('the emergency contact in use, and beside it a change that %s', (_, name, phone, review) => {
  const view = aDossier([
    waiting('emergencyName', { approvedValue: 'Mẹ', ...name }),
    waiting('emergencyPhone', { approvedValue: '01', ...phone }),
  ]);
  expect(dossierReviewRows(view, { kind: 'personal' })[0].contact).toEqual({ value: 'Mẹ\n01', ...review });
});
