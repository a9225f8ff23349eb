import { expect, test } from '@jest/globals';
import type { DossierField } from '../fields/dossierRecords';
import { aDossier, aField, anEmptyField } from '../fields/testDossier';
import { driverRegistrationSections } from '../rules/dossierSections';
import { driverRegistrationChecklist } from '../rules/registrationChecklist';
import { checklistCaption } from './checklistCaption';
import { sectionAction } from './sectionAction';

const refused = (key: string, values: Partial<DossierField> = {}) => aField(key, { status: 'REJECTED', ...values });
const waiting = (key: string) => aField(key, { status: 'SUBMITTED', editable: false });
const expired = (values: Partial<DossierField> = {}) =>
  aField('document:vehicleInspectionCert', { hasApprovedValue: true, approvedInspectionExpired: true, ...values });
const portrait = 'document:portraitWaist';

test.each([
  ['a refused card', [aField('idNumber'), refused('document:cccdBack')], 'document:cccdBack', 'identity', true],
  ['a refused name, which is not listed', [refused('fullName'), aField('address')], 'fullName', undefined, true],
  ['an address that may change', [aField('idNumber'), aField('address')], 'address', 'identity', undefined],
  ['the portrait', [aField(portrait)], portrait, undefined, undefined],
  ['the bank account', [refused('bankAccount', { group: 'payment' })], 'bank', undefined, true],
  [
    'a refused paper beside a missing one',
    [anEmptyField('address'), refused('idNumber')],
    'idNumber',
    'identity',
    true,
  ],
])('%s has its editor', (_, fields, fieldKey, registrationSection, resubmit) => {
  const [section] = driverRegistrationSections(aDossier(fields));
  const { title, opens } = sectionAction(section, false);
  expect(title).toBe(resubmit ? 'Nộp lại' : 'Cập nhật');
  expect(opens).toEqual({
    fieldKey,
    ...(registrationSection && { registrationSection }),
    ...(resubmit && { resubmit }),
  });
});

test('a name that was refused before the first entry was sent can be corrected while the rest waits', () => {
  const [section] = driverRegistrationSections(aDossier([waiting('address'), refused('fullName')]));
  expect(sectionAction(section, true)).toEqual({ title: 'Nộp lại', opens: { fieldKey: 'fullName', resubmit: true } });
});

test.each([
  ['all of it waits for an operator', [waiting('address')], false],
  ['its first entry was just sent', [aField('address')], true],
  ['nothing of it may change', [aField('address', { editable: false })], false],
  ['what was refused may not change', [refused('idNumber', { editable: false }), aField('address')], false],
])('no editor opens while %s', (_, fields, isFirstEntrySent) => {
  const [section] = driverRegistrationSections(aDossier(fields));
  expect(sectionAction(section, isFirstEntrySent).opens).toBeNull();
});

test.each([
  ['Cần bổ sung', [anEmptyField('address'), refused('idNumber')]],
  ['Cần sửa', [waiting('address'), refused('idNumber')]],
  ['Chờ duyệt', [waiting('address'), aField('idNumber')]],
  ['Đã xác minh', [aField('idNumber')]],
  ['Cần bổ sung', [expired()]],
  ['Chờ duyệt', [expired({ status: 'SUBMITTED' })]],
  ['Tùy chọn', [anEmptyField('address', { optional: true })]],
])('the checklist says "%s"', (caption, fields) => {
  expect(checklistCaption(driverRegistrationChecklist(aDossier(fields))[0])[0]).toBe(caption);
});
