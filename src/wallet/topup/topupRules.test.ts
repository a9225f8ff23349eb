import { expect, test } from '@jest/globals';
import type { TopupRequest, WalletAccount } from '../walletRecords';
import { driverTopupContent, firstTopupAmount, parseTopupBeneficiary, topupAmountError } from './topupRules';
import { topupState } from './topupState';

test.each([
  // typed              minimum      error
  ['', 100_000, 'Nạp tối thiểu 100.000đ.'],
  ['abc', 100_000, 'Nạp tối thiểu 100.000đ.'],
  ['1.500.000đ', 100_000, null],
  ['100 000', 100_000, null],
  ['2.000.000', 100_000, null],
  ['2.000.001', 100_000, 'Nạp tối đa 2.000.000đ.'],
  ['9'.repeat(400), 100_000, 'Nạp tối đa 2.000.000đ.'],
  ['100000', 150_000, 'Nạp tối thiểu 150.000đ.'],
  ['150000', 150_000.5, 'Nạp tối thiểu 150.001đ.'],
])('the amount "%s" with a minimum of %s: %s', (typed, minimum, error) => {
  expect(topupAmountError(typed, minimum)).toBe(error);
});

test.each([
  ['  tx1234   0901234567 ', { code: 'TX1234', phone: '0901234567' }],
  [`${'A'.repeat(28)} 0901234567`, { code: 'A'.repeat(28), phone: '0901234567' }],
  [`${'A'.repeat(29)} 0901234567`, null],
  ['TX 0901234567', null],
  ['TX-1234 0901234567', null],
  ['TXĐ1234 0901234567', null],
  ['TX1234 +84901234567', null],
  ['TX1234 090123456', null],
  ['TX1234 09012345678', null],
  ['TX1234 0901234567 Hùng', null],
])('the content "%s" names %j', (content, beneficiary) => {
  expect(parseTopupBeneficiary(content)).toEqual(beneficiary);
});

test.each([
  [null, 100_000],
  [100_000, 100_000],
  [150_000.4, 200_000],
  [2_500_000, 2_500_000],
])('with a minimum of %s the form begins with %s', (minTopupVnd, amount) => {
  expect(firstTopupAmount({ requests: [], minTopupVnd })).toBe(amount);
});

test('a content without code or phone number is empty', () => {
  expect(driverTopupContent(null, '0901234567')).toBe('');
  expect(driverTopupContent('tx1234', null)).toBe('');
  expect(driverTopupContent('tx1234', '0901234567')).toBe('TX1234 0901234567');
});

const NOW = new Date(2026, 0, 15);
const request = (status: string, createdAt = NOW.toISOString()) => ({ id: status, status, createdAt }) as TopupRequest;
const WALLET: WalletAccount = {
  requests: [],
  payment: { bankName: 'Vietcombank', accountNumber: ' 0071 ' },
  topupBankTransferVersion: 1,
  topupBankReconciliation: true,
  minTopupVnd: 100_000,
};
const FORM = { amountInput: '100000', payForAnother: false, customContent: '' };
const DRIVER = { referralCode: 'tx1234', phone: '0901234567' };

test.each([
  ['a wallet that takes top-ups', {}, 'ready', true],
  ['another version', { topupBankTransferVersion: 2 }, 'unavailable', false],
  ['no reconciliation', { topupBankReconciliation: null }, 'unavailable', false],
  ['a blank account number', { payment: { bankName: 'Vietcombank', accountNumber: ' ' } }, 'unavailable', false],
  ['no minimum', { minTopupVnd: null }, 'unavailable', false],
  ['a minimum that is rounded up to the least', { minTopupVnd: 99_999.6 }, 'unavailable', false],
  ['a minimum above the first amount', { minTopupVnd: 200_000 }, 'ready', false],
  ['an open request of long ago', { requests: [request('PENDING', '2025-06-01')] }, 'pending', false],
  ['a closed request', { requests: [request('APPROVED')] }, 'ready', true],
  ['a content of the server that names nobody', { topupTransferContent: 'NAP VI' }, 'ready', false],
])('the top-up page with %s', (_name, change, step, transferReady) => {
  const wallet = { ...WALLET, ...change };
  expect(topupState({ wallet, error: null }, FORM, DRIVER, NOW)).toMatchObject({ step, transferReady });
});
