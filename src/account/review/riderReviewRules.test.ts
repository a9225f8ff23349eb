import { expect, test } from '@jest/globals';
import { driverFieldsReviewState, riderReviewValue } from './profileReviewState';
import type { ProfileReviewView, RiderReviewValue } from './riderReviewModel';
import {
  hasRequiredRiderDocumentReviewWarning,
  isSameReviewValue,
  riderAccountVerified,
  riderDocumentPending,
  riderDocumentStatus,
  riderReviewChangesError,
  riderTaxCodeError,
} from './riderReviewRules';
import { aRiderReview } from './testReviews';

const verified = (value = 'x') => ({ value, status: 'VERIFIED' }) as const;
const CARD = { cccdNumber: verified('012345678901'), cccdFrontUrl: verified(), cccdBackUrl: verified() };
const BANK = {
  bankName: verified(),
  bankAccount: verified(),
  bankAccountHolder: verified(),
  bankQr: verified(),
};

test.each<[string, ProfileReviewView, string]>([
  ['nothing on record', aRiderReview(), 'Chưa bổ sung'],
  ['approved, without the optional tax code', aRiderReview(CARD), 'Đã duyệt'],
  ['a photo missing', aRiderReview({ ...CARD, cccdBackUrl: {} }), 'Chưa đủ thông tin'],
  ['never reviewed', aRiderReview({ ...CARD, cccdNumber: { value: '1', status: 'UNREVIEWED' } }), 'Chưa xác minh'],
  ['a tax code refused', aRiderReview({ ...CARD, personalTaxCode: { value: '1', status: 'REJECTED' } }), 'Cần sửa'],
  ['a tax code sent', aRiderReview({ ...CARD, personalTaxCode: { value: '1', status: 'SUBMITTED' } }), 'Chờ duyệt'],
  [
    'refused, but all documents together wait',
    aRiderReview({ cccdNumber: { status: 'REJECTED' } }, { documentsPending: true }),
    'Chờ duyệt',
  ],
])('the status of the identity section: %s', (_, view, status) => {
  expect(riderDocumentStatus(view, 'identity')).toBe(status);
});

test('the server says which groups wait; a group that it does not name waits with all documents', () => {
  const view = aRiderReview({}, { documentsPending: true, documentGroupsPending: { identity: false, tax: false } });
  expect(riderDocumentPending(view, 'identity')).toBe(false);
  expect(riderDocumentPending(view, 'bank')).toBe(true);
});

test.each<[string, Record<string, RiderReviewValue>, Record<string, string>]>([
  [
    'one picture for both sides of the card',
    { cccdNumber: '012345678901', cccdFrontUrl: '/a', cccdBackUrl: '/a' },
    { cccdBackUrl: 'Dùng ảnh riêng cho từng mặt CCCD.' },
  ],
  [
    'a card number only',
    { cccdNumber: '12345678901' },
    { cccdNumber: 'Nhập đủ 12 số CCCD.', cccdFrontUrl: 'Thêm ảnh CCCD.', cccdBackUrl: 'Thêm ảnh CCCD.' },
  ],
  [
    'a short account number only',
    { bankAccount: '1234567' },
    {
      bankName: 'Bổ sung thông tin ngân hàng.',
      bankAccount: 'Số tài khoản cần 8–16 chữ số.',
      bankAccountHolder: 'Bổ sung thông tin ngân hàng.',
      bankQr: 'Bổ sung thông tin ngân hàng.',
    },
  ],
  ['an avatar', { avatar: null }, {}],
])('values that belong together are checked together: %s', (_, values, errors) => {
  const changes = Object.entries(values).map(([key, value]) => ({ key, value }));
  expect(riderReviewChangesError(changes)).toEqual(errors);
});

test.each([
  ['012345678901', ' ', 'Nhập mã số thuế.'],
  ['012345678', null, null],
  [null, ' 0123456789 ', null],
  [null, '012345678', 'Mã số thuế cá nhân phải gồm 10–13 chữ số.'],
  [null, '01234567890123', 'Mã số thuế cá nhân phải gồm 10–13 chữ số.'],
])('a complete card number needs a tax code: %s, %s: %s', (cardNumber, taxCode, error) => {
  expect(riderTaxCodeError(cardNumber, taxCode)).toBe(error);
});

test('an account is verified once all that the app or the server requires was approved', () => {
  const view = aRiderReview({ ...CARD, ...BANK });
  expect(riderAccountVerified(view, 'rider-1')).toBe(true);
  expect(riderAccountVerified(view, 'rider-2')).toBe(false);
  expect(riderAccountVerified(aRiderReview(CARD), 'rider-1')).toBe(false);
  const withTaxCode = aRiderReview({ ...CARD, ...BANK, personalTaxCode: { required: true } });
  expect(riderAccountVerified(withTaxCode, 'rider-1')).toBe(false);
});

test('a menu warns only of required documents', () => {
  const sent = { value: 'x', status: 'SUBMITTED' } as const;
  expect(hasRequiredRiderDocumentReviewWarning(aRiderReview({ avatar: sent, personalTaxCode: sent }))).toBe(false);
  expect(hasRequiredRiderDocumentReviewWarning(aRiderReview({ bankQr: sent }))).toBe(true);
  expect(hasRequiredRiderDocumentReviewWarning(null)).toBe(false);
});

test.each([
  [[], 'missing'],
  [[{ optional: true }], 'missing'],
  [[{ submitted: true, status: 'VERIFIED' }, { optional: true }], 'verified'],
  [
    [
      { submitted: true, status: 'ADMIN_CHECK' },
      { submitted: true, status: 'VERIFIED' },
    ],
    'pending',
  ],
  [[{ submitted: true, status: 'SUBMITTED' }, {}], 'missing'],
  [[{}, { submitted: true, status: 'REJECTED' }], 'rejected'],
])('several fields of a dossier have one mark: %j: %s', (fields, state) => {
  expect(driverFieldsReviewState(fields)).toBe(state);
});

test('a contact without name and phone counts as none', () => {
  const empty = { emergencyName: null, emergencyPhone: null };
  expect(riderReviewValue(empty)).toBeNull();
  expect(isSameReviewValue(empty, null)).toBe(true);
  expect(riderReviewValue({ ...empty, emergencyName: 'Mẹ' })).toBe('Mẹ');
  expect(riderReviewValue({ emergencyName: 'Mẹ', emergencyPhone: '0911111111' })).toBe('Mẹ · 0911111111');
});
