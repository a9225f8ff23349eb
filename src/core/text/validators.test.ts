import { afterEach, expect, jest, test } from '@jest/globals';
import {
  formValidationMessage,
  validateDriverRegistrationFields,
  validateField,
  validateFields,
  validateRegistrationFields,
} from './validators';

const NAME = 'Họ tên chỉ được chứa chữ và dấu tên hợp lệ.';
const PLATE = 'Biển số xe không đúng định dạng.';
const BANK = 'Tên ngân hàng không hợp lệ.';
const GMAIL = expect.stringMatching(/^Gmail chưa đúng định dạng/);

afterEach(() => {
  jest.useRealTimers();
});

test.each([
  ['phone', ' 0912345678 ', null],
  ['phone', ' ', 'Nhập số điện thoại.'],
  ['phone', '+84912345678', 'SĐT cần đúng 10 chữ số.'],

  ['applicantName', 'Nguyễn Thị Mỹ Hạnh', null],
  ['applicantName', 'Nguyễn Thị Mỹ Hạnh'.normalize('NFD'), null],
  ['applicantName', 'Đặng Y’Bhăm K’Sor', null],
  ['applicantName', "H'Hen Niê-Êban\tT.", null],
  ['applicantName', '𠮷', null], // one character, two units
  ['applicantName', ' ', 'Nhập họ tên.'],
  ['applicantName', 'Ý', 'Họ tên quá ngắn (tối thiểu 2 ký tự).'],
  ['applicantName', 'Á'.repeat(256), 'Họ tên quá dài (tối đa 255 ký tự).'],
  ['applicantName', 'Nguyễn Văn 2', NAME],
  ['applicantName', 'nguyen_van_a', NAME],
  ['applicantName', '-An', NAME],
  ['bankAccountHolder', '', 'Nhập tên chủ tài khoản.'],
  ['emergencyName', 'Mẹ 🙂', 'Họ tên người thân chỉ được chứa chữ và dấu tên hợp lệ.'],

  ['email', 'an.nguyen+xe@GMAIL.com', null],
  ['email', 'an@gmail.com.vn', GMAIL],
  ['email', 'an@b@gmail.com', GMAIL],
  ['email', 'an @gmail.com', GMAIL],
  ['email', 'an@gmailxcom', GMAIL],
  ['email', `${'a'.repeat(246)}@gmail.com`, 'Gmail quá dài (tối đa 255 ký tự).'],

  ['licensePlate', '51f-12345', null],
  ['licensePlate', '59-X1 123.45', null],
  ['licensePlate', '59-mđ1 123.45', null], // an electric moped
  ['licensePlate', '29AB-123.45', null],
  ['licensePlate', '29A1234', null],
  ['licensePlate', '29A1', 'Biển số không hợp lệ (tối thiểu 5 ký tự).'],
  ['licensePlate', '2A12345', PLATE],
  ['licensePlate', '51F-123456', PLATE],

  ['bankAccount', '12345678', null],
  ['bankAccount', '1234 5678', 'Số tài khoản cần 8–16 chữ số.'],
  ['bankAccount', '1'.repeat(17), 'Số tài khoản cần 8–16 chữ số.'],
  ['bankName', 'Ngân hàng TMCP Á Châu – ACB (CN 3)', null],
  ['bankName', '123', BANK],
  ['bankName', '123\nVCB', BANK],
  ['bankName', 'VCB — HN', BANK],
  ['bankName', 'V', 'Tên ngân hàng quá ngắn (tối thiểu 2 ký tự).'],

  ['vehicleColor', 'Đỏ', null],
  ['vehicleColor', '', 'Nhập màu xe.'],
  ['vehicleBrand', 'x'.repeat(256), 'Hãng xe quá dài (tối đa 255 ký tự).'],
  ['personalTaxCode', '0312345678', null],
  ['personalTaxCode', '', 'Mã số thuế cá nhân phải gồm 10–13 chữ số.'],
  ['constructor', 'x', undefined],
])('%s %j: %s', (field, value, verdict) => {
  expect(validateField(field, value)).toEqual(verdict);
});

test('a vehicle may be from this year, which begins in Vietnam seven hours before UTC', () => {
  jest.useFakeTimers({ now: Date.UTC(2026, 11, 31, 17) });
  const verdicts = ['1999', '2000', '2027', '2028', '02010'].map((year) => validateField('manufactureYear', year));
  const refused = 'Năm sản xuất phải từ 2000 đến 2027.';
  expect(verdicts).toEqual([refused, null, null, refused, refused]);
});

test('the phone number of the relative must differ from the applicant’s', () => {
  const own = { phone: '0912345678', emergencyPhone: ' 0912345678' };
  expect(validateFields(own)).toEqual({ emergencyPhone: 'SĐT người thân phải khác SĐT đăng ký.' });
  expect(validateFields({ phone: '091234567', emergencyPhone: '0912345678' })).toEqual({
    phone: 'SĐT cần đúng 10 chữ số.',
  });
});

test('a rider may leave out the e-mail address; a driver also the relative, but not only their name or phone', () => {
  expect(validateRegistrationFields({ phone: '', email: ' ' })).toEqual({ phone: 'Nhập số điện thoại.' });

  const driver = { email: 'an@congty.vn', applicantName: 'Lê An', emergencyName: '', emergencyPhone: ' ' };
  expect(validateDriverRegistrationFields(driver)).toEqual({});
  const errors = validateDriverRegistrationFields({ ...driver, email: 'an@congty', emergencyPhone: '0912345678' });
  expect(Object.entries(errors)).toEqual([
    ['emergencyName', 'Nhập họ tên người thân.'],
    ['email', 'Email không hợp lệ.'],
  ]);
});

test('a form shows each message only once', () => {
  expect(formValidationMessage({ a: 'Thiếu.', b: null, c: 'Sai.', d: 'Thiếu.' })).toBe('• Thiếu.\n• Sai.');
  expect(formValidationMessage({})).toBe('');
});
