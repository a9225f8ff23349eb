import { expect, test } from '@jest/globals';
import { aDossier, aField } from '../fields/testDossier';
import {
  ContactUnderReviewError,
  checkedContactChanges,
  contactChanges,
  contactRefusals,
  lockedContactKeys,
  moveContactForm,
  startContactForm,
} from './driverContactForm';

const name = aField('emergencyName', { value: 'Lê Hoa' });
const phone = aField('emergencyPhone', { value: '0911111111' });
const relationship = aField('emergencyRelationship', { value: 'Vợ' });
const cleared = { emergencyName: ' ', emergencyPhone: '' };

const formFor = (fields = [name, phone], draft: Partial<typeof cleared> = {}, supplementOnly = false) => {
  const form = startContactForm(aDossier(fields), supplementOnly);
  return { ...form, draft: { ...form.draft, ...draft } };
};
const sent = (form: ReturnType<typeof formFor>) =>
  checkedContactChanges(form, '0900000000').map(({ fieldKey, value }) => `${fieldKey}=${value}`);

test('only changed and refused parts are sent', () => {
  expect(contactChanges(formFor())).toEqual([]);
  expect(sent(formFor([name, phone], { emergencyName: ' Lê Hồng ' }))).toEqual(['emergencyName=Lê Hồng']);
  expect(sent(formFor([name, { ...phone, status: 'REJECTED' }]))).toEqual(['emergencyPhone=0911111111']);
  expect(() => sent(formFor([name, phone], { emergencyPhone: '0900000000' }))).toThrow('phải khác SĐT đăng ký');
});

test('a correction is sent together with the other refused part, whose reason is shown until it changes', () => {
  const refused = { submitted: true, status: 'REJECTED' } as const;
  const badName = { ...name, ...refused, reason: 'Tên chưa đủ.' };
  const badPhone = { ...phone, ...refused, reason: 'Số không liên lạc được.' };
  const onlyName = formFor([badName, badPhone], { emergencyName: 'Lê Hồng Hoa' });
  expect(contactRefusals(onlyName)).toEqual({ emergencyPhone: badPhone.reason });
  expect(sent(onlyName)).toEqual(['emergencyName=Lê Hồng Hoa', 'emergencyPhone=0911111111']);
});

test('a contact is removed together with its relationship, but not while that is under review', () => {
  const all = ['emergencyName=', 'emergencyPhone='];
  expect(sent(formFor([name, phone], cleared))).toEqual(all);
  expect(sent(formFor([name, phone, relationship], cleared))).toEqual([...all, 'emergencyRelationship=']);
  const waiting = { ...relationship, editable: false };
  expect(() => sent(formFor([name, phone, waiting], cleared))).toThrow(ContactUnderReviewError);
});

test('on the card with the personal details, a part that waits for review cannot be changed', () => {
  const waiting = aField('emergencyPhone', { status: 'SUBMITTED' });
  expect(lockedContactKeys(formFor([name, waiting]))).toEqual([]);
  expect(lockedContactKeys(formFor([name, waiting], {}, true))).toEqual(['emergencyPhone']);
  expect(lockedContactKeys(formFor([name]))).toEqual(['emergencyPhone']);
});

test('a newer dossier changes what the driver has not typed', () => {
  const form = formFor([name, phone], { emergencyPhone: '0922222222' });
  const newer = aDossier([aField('emergencyName', { value: 'Lê Hồng' }), phone], { revision: 8 });
  expect(moveContactForm(form, newer).draft).toEqual({ emergencyName: 'Lê Hồng', emergencyPhone: '0922222222' });
});
