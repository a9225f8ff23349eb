import { expect, test } from '@jest/globals';
import { driverContactDisplayValue, validateDriverContact } from './driverContact';

const OWN_PHONE = '0907654321';

test.each([
  ['', ' ', {}],
  ['Nguyễn Thị An', '0901112223', {}],
  ['', '0901112223', { emergencyName: 'Nhập họ tên người liên hệ.' }],
  ['An', '', { emergencyPhone: 'Nhập số điện thoại.' }],
  ['An', '09011', { emergencyPhone: 'SĐT cần đúng 10 chữ số.' }],
  ['An', OWN_PHONE, { emergencyPhone: 'SĐT người liên hệ phải khác SĐT đăng ký.' }],
  [
    'A1',
    '',
    {
      emergencyName: 'Họ tên người liên hệ chỉ được chứa chữ và dấu tên hợp lệ.',
      emergencyPhone: 'Nhập số điện thoại.',
    },
  ],
])('"%s", "%s"', (emergencyName, emergencyPhone, errors) => {
  expect(validateDriverContact({ emergencyName, emergencyPhone }, OWN_PHONE)).toEqual(errors);
});

test('the known parts of the contact are on separate lines', () => {
  expect(driverContactDisplayValue({ emergencyName: ' An ', emergencyPhone: '', emergencyRelationship: 'Mẹ' })).toBe(
    'An\nMẹ',
  );
  expect(driverContactDisplayValue({ emergencyName: null, emergencyPhone: '' })).toBeNull();
});
