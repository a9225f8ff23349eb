import { beforeEach, describe, expect, jest, test } from '@jest/globals';
import { AxiosError, AxiosHeaders } from 'axios';
import type { DossierDraft } from '../fields/dossierDraft';
import type { DossierField, DossierValue } from '../fields/dossierRecords';
import { aField, anEmptyField } from '../fields/testDossier';
import { driverDossierDisplayedField } from './displayedField';
import { driverDossierResponseErrors } from './dossierResponseErrors';
import { driverDossierCorrections } from './draftCorrections';
import { driverDossierDraftErrors } from './draftValidation';
import { driverReviewFieldError, driverReviewFieldsErrors } from './fieldValidation';

const TODAY = '2026-03-10';
beforeEach(() => {
  jest.useFakeTimers({ now: new Date(`${TODAY}T02:00:00Z`) });
});

const named = (key: string, label: string, values: Partial<DossierField> = {}) => aField(key, { label, ...values });
const draftOf = (values: Record<string, string>, photos: Record<string, string[]> = {}): DossierDraft => ({
  values,
  photos: Object.fromEntries(
    Object.entries(photos).map(([key, paths]) => [key, paths.map((value) => ({ value, display: value }))]),
  ),
});

test.each<[DossierField, DossierValue, string | null]>([
  [named('address', 'Địa chỉ'), ' ', 'Bổ sung địa chỉ.'],
  [named('address', 'Địa chỉ', { optional: true }), ' ', null],
  [named('address', 'Địa chỉ'), 'Huế', 'Địa chỉ cần từ 5 đến 300 ký tự.'],
  [named('address', 'Địa chỉ'), 12_345, 'Kiểm tra địa chỉ.'],
  [named('vehicleColor', 'Màu xe', { maxLength: 4 }), 'Xanh lá', 'Màu xe quá dài (tối đa 4 ký tự).'],
  [named('bankName', 'Ngân hàng', { maxLength: 4, approvedValue: 'Sacombank' }), 'Sacombank', null],
  [
    named('fuelType', 'Nhiên liệu', { options: [{ value: 'ELECTRIC', label: 'Điện' }] }),
    'GAS',
    'Chọn nhiên liệu hợp lệ.',
  ],
  [named('manufactureYear', 'Năm'), 2000, null],
  [named('manufactureYear', 'Năm'), '2027', 'Năm sản xuất phải từ 2000 đến 2026.'],
  [named('cooperativeTaxCode', 'MST'), '12345678901', 'Mã số thuế HTX cần 10 hoặc 13 số.'],
  [named('cooperativeTaxCode', 'MST'), '1234567890123', null],
  [named('idNumber', 'CCCD'), '1234567890123', 'Kiểm tra số CCCD (tối đa 12 số).'],
  [named('licensePlate', 'Biển số'), '59-x1 12345', null],
  [named('contractDate', 'Ngày ký', { input: 'date' }), '31/02/1990', 'Kiểm tra ngày ký.'],
  [named('document:x', 'Giấy', { optional: true }), [], null],
  [named('document:x', 'Giấy', { optional: true }), ['/a', ' '], 'Bổ sung đủ ảnh giấy.'],
  [named('document:x', 'Giấy'), null, 'Bổ sung ảnh giấy.'],
  [named('document:x', 'Giấy'), ['/a', '/b'], 'Bổ sung đủ ảnh giấy.'],
])('%s', (field, value, error) => {
  expect(driverReviewFieldError(field, value)).toBe(error);
});

test('the emergency contact needs a phone number, but not that of the driver', () => {
  const contact = (phone: string) => [
    aField('emergencyName', { value: 'An' }),
    aField('emergencyPhone', { value: phone, optional: true }),
  ];
  const allFields = (fields: DossierField[]) => [...fields, aField('phone', { value: '0907654321' })];
  const errors = (phone: string) => driverReviewFieldsErrors(contact(phone), { allFields: allFields(contact(phone)) });
  expect(errors('')).toEqual({ emergencyPhone: 'Nhập SĐT người liên hệ.' });
  expect(errors('0907654321')).toEqual({ emergencyPhone: 'SĐT người liên hệ phải khác SĐT đăng ký.' });
  expect(errors('0901112223')).toEqual({});
});

describe('a draft', () => {
  const errors = (field: DossierField, draft: DossierDraft) => driverDossierDraftErrors([field], draft, TODAY);

  test('the age is checked only if the birth date changes, so that nobody is refused for having grown older', () => {
    const field = named('dateOfBirth', 'Ngày sinh', { input: 'date', value: '1950-01-01' });
    expect(errors(field, draftOf({ dateOfBirth: '01/01/1950' }))).toEqual({});
    expect(errors(field, draftOf({ dateOfBirth: '02/01/1950' }))).toEqual({
      dateOfBirth: 'Độ tuổi đăng ký từ 18 đến 70.',
    });
    expect(errors(field, draftOf({ dateOfBirth: '31/02/1990' }))).toEqual({ dateOfBirth: 'Kiểm tra ngày sinh.' });
    expect(errors(field, draftOf({ dateOfBirth: '11/03/2026' }))).toEqual({
      dateOfBirth: 'Ngày sinh không được lớn hơn ngày hiện tại.',
    });
  });

  test('a vehicle held by a bank is valid only if that is stored already', () => {
    const options = [
      { value: 'OWNER', label: '' },
      { value: 'NON_OWNER', label: '' },
    ];
    const held = named('vehicleDocumentStatus', 'Chính chủ', { options, value: 'BANK_HELD' });
    expect(errors(held, draftOf({}))).toEqual({});
    expect(errors({ ...held, value: 'OWNER' }, draftOf({ vehicleDocumentStatus: 'BANK_HELD' }))).toEqual({
      vehicleDocumentStatus: 'Chọn chính chủ hợp lệ.',
    });
  });

  test('new photos follow the current limits, stored ones those of their time', () => {
    const sides = named('document:carVehiclePhotos', 'Ảnh xe', {
      value: ['/1', '/2', '/3', '/4', '/5'],
      minImages: 5,
      maxImages: 5,
    });
    expect(errors(sides, draftOf({}))).toEqual({});
    expect(errors(sides, draftOf({}, { [sides.key]: ['/1', '', '/3', '/4'] }))).toEqual({
      [sides.key]: 'Bổ sung đủ ảnh xe.',
    });
    const card = named('document:licenseFront', 'Bằng lái');
    expect(errors(card, draftOf({}, { [card.key]: ['/1', '/2'] }))).toEqual({
      [card.key]: 'Bằng lái: Mục này nhận tối đa 1 ảnh.',
    });
  });

  test('the tax code has to be the identity number, all twelve digits of it', () => {
    const fields = [aField('idNumber'), anEmptyField('personalTaxCode', { optional: true })];
    const check = (idNumber: string, personalTaxCode: string) =>
      driverDossierDraftErrors(fields, draftOf({ idNumber, personalTaxCode }), TODAY, { identityTax: true });
    const mismatch = 'Mã số thuế phải trùng số CCCD đủ 12 chữ số.';
    expect(check('079090000001', '079090000001')).toEqual({});
    expect(check('079090000001', '')).toEqual({ personalTaxCode: mismatch });
    expect(check('079090001', '')).toEqual({
      idNumber: 'Số CCCD cần đủ 12 chữ số để dùng làm mã số thuế.',
      personalTaxCode: mismatch,
    });
  });

  test('changed fields are sent, and refused ones even if unchanged', () => {
    const fields = [
      aField('phone'),
      aField('address', { value: '12 Lê Lợi' }),
      aField('temporaryAddress', { value: '34 Lê Lợi', status: 'REJECTED' }),
      aField('licensePlate', { value: '51F-123.45' }),
      aField('manufactureYear', { value: 2020, editEnabled: true, input: 'number' }),
      aField('document:licenseFront'),
    ];
    const draft = draftOf(
      { phone: '0900000000', address: ' 56 Lê Lợi ', licensePlate: '51F-999.99', manufactureYear: '2020' },
      { 'document:licenseFront': ['file:///new.jpg'] },
    );
    expect(driverDossierCorrections(fields, draft, TODAY)).toEqual([
      { fieldKey: 'address', fingerprint: 'address@1', value: '56 Lê Lợi' },
      { fieldKey: 'temporaryAddress', fingerprint: 'temporaryAddress@1', value: '34 Lê Lợi' },
      { fieldKey: 'document:licenseFront', fingerprint: 'document:licenseFront@1', value: ['file:///new.jpg'] },
    ]);
    expect(() => driverDossierCorrections(fields, draftOf({ address: '' }), TODAY)).toThrow('Bổ sung address.');
  });
});

describe('the answer to a refused send', () => {
  const fields = [named('licensePlate', 'Biển số'), named('document:cccdFront', 'Mặt trước')];
  const refusal = (data: unknown, status = 400) => {
    const config = { headers: new AxiosHeaders() };
    return new AxiosError('', '', config, {}, { data, status, statusText: '', headers: {}, config });
  };

  test.each<[string, unknown, object | null]>([
    [
      'messages for fields, without unusable ones',
      refusal({ fieldErrors: { licensePlate: 'Trùng biển số.', ['x'.repeat(101)]: 'a', a: '', b: 'x'.repeat(501) } }),
      { licensePlate: 'Trùng biển số.' },
    ],
    ['no usable messages', refusal({ fieldErrors: { a: '' }, details: [{ path: ['licensePlate'] }] }), null],
    ['another status', refusal({ fieldErrors: { licensePlate: 'Trùng biển số.' } }, 422), null],
    [
      'issues of a validator, the first of each field',
      refusal({
        details: [
          { path: ['kycDocuments', 'cccdFront'], code: 'too_small', minimum: 2 },
          { path: ['kycDocuments', 'cccdFront'], code: 'other' },
          { path: ['applicantInformation', 'licensePlate'], code: 'other' },
          { path: ['unknown'], code: 'other' },
          { code: 'other' },
          null,
        ],
      }),
      { 'document:cccdFront': 'Mặt trước cần ít nhất 2 ảnh.', licensePlate: 'Kiểm tra biển số.' },
    ],
    ['no answer', new AxiosError('Network Error'), null],
  ])('%s', (_, error, expected) => {
    expect(driverDossierResponseErrors(error, fields)).toEqual(expected);
  });
});

test('a refused proposal does not hide the approved value that is in use', () => {
  const refused = aField('document:licenseFront', {
    status: 'REJECTED',
    value: ['/new'],
    imageUrls: ['/new?'],
    minImages: 1,
  });
  expect(driverDossierDisplayedField(refused)).toBe(refused);
  const approved = {
    hasApprovedValue: true,
    approvedValue: ['/old'],
    approvedImageUrls: ['/old?'],
    approvedExpiresAt: '2030-01-01',
  };
  expect(driverDossierDisplayedField({ ...refused, ...approved })).toMatchObject({
    value: ['/old'],
    imageUrls: ['/old?'],
    minImages: 1,
    expiresAt: '2030-01-01',
  });
});
