import type { ReferralWallet, ReferralWithdrawalRequest } from '../referralRecords';
import { quoteReferralWithdrawal } from './withdrawalTax';

/** The texts in the fields. Amount and account number hold digits only. */
export type WithdrawalFields = Record<keyof ReferralWithdrawalRequest, string>;

/** The tax and the total of a withdrawal, and what the wallet has for it. */
export function withdrawalSummary(typedAmount: string, { availableBalance, withdrawalMonth }: ReferralWallet) {
  const amount = Number(typedAmount);
  const quote = withdrawalMonth
    ? quoteReferralWithdrawal(amount, withdrawalMonth)
    : { amount, taxAmount: 0, releasedTax: 0, totalRequired: amount };
  return {
    ...quote,
    spendable: availableBalance + quote.releasedTax,
    paidThisMonth: withdrawalMonth?.paidAmount ?? 0,
  };
}

/** The error text of each invalid field. */
export function withdrawalErrors(
  { amount, bankName, bankAccount, bankAccountHolder }: WithdrawalFields,
  wallet: ReferralWallet,
): Partial<WithdrawalFields> {
  const { totalRequired, spendable } = withdrawalSummary(amount, wallet);
  const errors: Partial<WithdrawalFields> = {};
  if (Number(amount) === 0) errors.amount = 'Nhập số tiền muốn rút.';
  else if (totalRequired > spendable) errors.amount = 'Số dư không đủ cho tiền rút và thuế TNCN.';
  if (bankName.trim().length < 2) errors.bankName = 'Nhập tên ngân hàng (tối thiểu 2 ký tự).';
  if (!/^[0-9]{6,24}$/.test(bankAccount)) errors.bankAccount = 'Số tài khoản cần từ 6 đến 24 chữ số.';
  if (bankAccountHolder.trim().length < 2) {
    errors.bankAccountHolder = 'Nhập tên chủ tài khoản (tối thiểu 2 ký tự).';
  }
  return errors;
}

export const withdrawalRequest = (fields: WithdrawalFields): ReferralWithdrawalRequest => ({
  amount: Number(fields.amount),
  bankName: fields.bankName.trim(),
  bankAccount: fields.bankAccount,
  bankAccountHolder: fields.bankAccountHolder.trim().toUpperCase(),
});

/**
 * Whether a masked number such as "•••• 3456" can stand for this account number: its visible digits must occur in this
 * order, the last ones at the end.
 */
export const isMaskOf = (masked: string, account: string): boolean =>
  new RegExp(`${masked.replace(/[^0-9]+/g, '[0-9]*')}$`).test(account);
