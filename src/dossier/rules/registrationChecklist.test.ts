/*
 * Runs the checklist, the section layout, the selection for profile pages and the menu warning on
 * small dossiers, and compares the results with literal keys, counts and Vietnamese texts. The
 * checklist and the warning both start from `driverRegistrationSections`, so a change in how
 * fields are assigned to sections can break several tests here. Rows override just the properties
 * that their case depends on. Rewording a label or a hint means changing the expected text here
 * too.
 */
import { describe, expect, test } from '@jest/globals';
import type { DossierField } from '../fields/dossierRecords';
import { canonicalDriverRegistrationSection, driverRegistrationTitle } from '../fields/registrationTitles';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { driverRegistrationSectionDisplayFields, driverRegistrationSections } from './dossierSections';
import { driverRegistrationChecklist } from './registrationChecklist';
import { hasDriverRegistrationWarning } from './registrationWarning';
import { driverProfileReviewFields } from './reviewSelection';

/**
 * `values` is spread last, so a case can override even the group.
 */
const vehicle = (key: string, values: Partial<DossierField> = {}) => aField(key, { group: 'vehicle', ...values });
const licence = (side: string, values: Partial<DossierField> = {}) =>
  aField(`document:license${side}`, { group: 'license', ...values });

describe('the checklist', () => {
  // `status` and `submitted` in the expectations come from the section itself; tone, label and
  // hint are worked out by the checklist. In the licence case the front is VERIFIED but
  // `licenseBundlePending`, so it counts as pending along with the submitted back, which gives 2.
  // An optional field that was never sent is not counted at all, which leaves the tone `optional`.
  test.each<[string, DossierField[], object]>([
    [
      'one refused among verified ones',
      [vehicle('licensePlate', { status: 'REJECTED' }), vehicle('vehicleBrand')],
      { status: 'REJECTED', tone: 'rejected', label: 'Không hợp lệ', hint: '1 mục cần sửa', submitted: 2 },
    ],
    [
      'only optional ones that were never sent',
      [anEmptyField('document:healthCert', { optional: true })],
      { status: 'VERIFIED', tone: 'optional', label: 'Chờ bổ sung', hint: null, submitted: 0 },
    ],
    [
      'a verified side of a licence whose other side waits',
      [licence('Front', { licenseBundlePending: true }), licence('Back', { status: 'SUBMITTED' })],
      { status: 'SUBMITTED', tone: 'pending', label: 'Chờ xác minh', hint: '2 mục chờ xác minh' },
    ],
    [
      'missing and refused ones',
      [anEmptyField('vehicleBrand', { group: 'vehicle' }), vehicle('licensePlate', { status: 'REJECTED' })],
      { tone: 'missing', label: 'Chờ bổ sung', hint: 'Thiếu 1 mục · 1 mục cần sửa' },
    ],
    ['all verified', [vehicle('licensePlate')], { tone: 'verified', label: 'Đã xác minh', hint: null }],
  ])('%s', (_, fields, expected) => {
    // The array must have exactly one item, so this also proves that the fields of a case end up
    // in a single section. Properties that a row does not name are not compared.
    expect(driverRegistrationChecklist(aDossier(fields))).toMatchObject([expected]);
  });

  test('a phone number that is not verified comes first, and never counts as waiting', () => {
    // The status is SUBMITTED so that the phone would count as pending if its key were not
    // excluded.
    const phone = aField('phone', { input: 'phone', status: 'SUBMITTED' });
    const view = (...others: DossierField[]) => aDossier([phone, ...others], { phoneVerified: false });
    expect(driverRegistrationChecklist(view())).toMatchObject([
      { tone: 'missing', label: 'Cần xác minh SĐT', hint: 'Xác minh SĐT', pending: 0 },
    ]);
    // With a field missing as well, the label falls back to the general one, and the phone is
    // mentioned only in the hint, ahead of the count.
    expect(driverRegistrationChecklist(view(anEmptyField('emergencyName')))).toMatchObject([
      { label: 'Chờ bổ sung', hint: 'Xác minh SĐT · Thiếu 1 mục' },
    ]);
  });

  test('an expired insurance prevents the driver from working, a new review of an approved plate does not', () => {
    // The expiry is tested before `hasApprovedValue` is considered, so having an approved value
    // does not excuse this field. For the plate below, the approved value is what keeps it off the
    // list.
    const insurance = aField('document:compulsoryCivilLiabilityInsurance', {
      hasApprovedValue: true,
      approvedInsuranceExpired: true,
    });
    const plate = vehicle('licensePlate', { status: 'SUBMITTED', hasApprovedValue: true });
    // The second argument asks for blocking fields only. Sections left without fields disappear,
    // so the plate and the licence front yield no item.
    const items = driverRegistrationChecklist(aDossier([plate, insurance, licence('Front')]), true);
    expect(items.map(({ id }) => id)).toEqual(['insurance']);
  });
});

test('the identity card lists its fields in the order of the card, without the personal details', () => {
  // The keys are shuffled so that the expected order can't simply be the order of the dossier.
  const keys = [
    'document:cccdBack',
    'address',
    'fullName',
    'document:cccdFront',
    'temporaryAddress',
    'dateOfBirth',
    'personalTaxCode',
    'idNumber',
    'gender',
  ];
  const [section] = driverRegistrationSections(aDossier(keys.map((key) => aField(key))));
  // The section keeps all nine fields. Only the display list drops `fullName`, `dateOfBirth` and
  // `gender`, leaving six.
  expect(section.fields).toHaveLength(keys.length);
  expect(driverRegistrationSectionDisplayFields(section).map(({ key }) => key)).toEqual([
    'idNumber',
    'personalTaxCode',
    'address',
    'temporaryAddress',
    'document:cccdFront',
    'document:cccdBack',
  ]);
});

test('retired fields are in no section', () => {
  const retired = ['driverLicenseNumber', 'document:coopContractStickerFront', 'document:coopContractStickerRear'];
  expect(driverRegistrationSections(aDossier(retired.map((key) => aField(key))))).toEqual([]);
});

// A known section id wins over the group: `tax` with `vehicle` gives `identity`. The group decides
// when the id is absent, and still supplies the title for the id `unknown` with `payment`.
test.each([
  ['stickerRear', undefined, 'stickerFront', 'Thông tin tài xế'],
  ['tax', 'vehicle', 'identity', 'Căn cước công dân'],
  ['health', 'identity', 'health', 'Giấy khám sức khỏe'],
  [undefined, 'identity', 'portrait', 'Ảnh đại diện'],
  [undefined, 'payment', 'identity', 'Căn cước công dân'],
  [undefined, 'vehicle', 'vehicle', 'Thông tin xe'],
  ['unknown', 'payment', 'unknown', 'Mã số thuế'],
  [undefined, 'unknown', 'unknown', 'Thông tin tài xế'],
  [undefined, undefined, undefined, 'Thông tin tài xế'],
])('section %s, group %s: %s, "%s"', (id, group, expected, title) => {
  expect(canonicalDriverRegistrationSection(id, group)).toBe(expected);
  expect(driverRegistrationTitle(id, group)).toBe(title);
});

test('what each page of the profile lists', () => {
  const view = aDossier([
    aField('bankAccount', { group: 'payment' }),
    aField('personalTaxCode', { group: 'payment' }),
    aField('fullName'),
    aField('address'),
    aField('document:portraitWaist'),
    aField('emergencyRelationship'),
  ]);
  const keys = (selection: Parameters<typeof driverProfileReviewFields>[1]) =>
    driverProfileReviewFields(view, selection).map(({ key }) => key);
  // The result follows the requested order, not that of the dossier, where `fullName` comes first.
  // `email` is skipped because the dossier lacks it, and `emergencyRelationship` is left out
  // although the dossier has it.
  expect(keys({ kind: 'fields', keys: ['address', 'email', 'emergencyRelationship', 'fullName'] })).toEqual([
    'address',
    'fullName',
  ]);
  // Both payment fields share a group, but the bank account belongs to the receiving page and the
  // tax code to the registration page, so neither page lists the other's field.
  expect(keys({ kind: 'receiving' })).toEqual(['bankAccount']);
  expect(keys({ kind: 'personal' })).toEqual(['fullName']);
  expect(keys({ kind: 'registration', group: 'payment' })).toEqual(['personalTaxCode']);
  expect(keys({ kind: 'registration', group: 'identity' })).toEqual(['document:portraitWaist']);
});

// The warning skips the section `personal`. A paper that waits raises no warning as long as it is
// optional, because a submitted field must also be required to count.
test.each([
  ['no dossier', null, false],
  [
    'no e-mail address and a refused contact',
    [anEmptyField('email'), aField('emergencyName', { status: 'REJECTED' })],
    false,
  ],
  ['a refused tax code', [aField('personalTaxCode', { status: 'REJECTED' })], true],
  ['a missing plate', [anEmptyField('licensePlate', { group: 'vehicle' })], true],
  ['an optional paper that waits', [aField('document:healthCert', { optional: true, status: 'SUBMITTED' })], false],
])('%s: the menu warns %s', (_, fields, expected) => {
  // `fields &&` passes null through, so the first row tests a driver without a dossier.
  expect(hasDriverRegistrationWarning(fields && aDossier(fields as DossierField[]))).toBe(expected);
});
