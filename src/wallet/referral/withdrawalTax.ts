import { vietnamDateKey } from '@/core/text/vietnamDay';
import type { ReferralMonthTotals } from '../referralRecords';

/** From this total of a month on, the whole of it is taxed. */
export const REFERRAL_WITHDRAWAL_TAX_THRESHOLD = 2_000_000;
export const REFERRAL_WITHDRAWAL_TAX_PERCENT = 10;

/** What a withdrawal takes out of the wallet, in whole dong. */
export interface ReferralWithdrawalQuote {
  /** Arrives in full. */
  amount: number;
  /** Held on top of it. */
  taxAmount: number;
  /** What was held or paid for the month beyond what it owes: it can be spent, too. */
  releasedTax: number;
  totalRequired: number;
}

export const referralWithdrawalTax = (monthTotal: number): number =>
  monthTotal < REFERRAL_WITHDRAWAL_TAX_THRESHOLD ? 0 : Math.round((monthTotal * REFERRAL_WITHDRAWAL_TAX_PERCENT) / 100);

/** The withdrawal that reaches the threshold also bears the tax of the earlier ones. */
export function quoteReferralWithdrawal(
  amount: number,
  { paidAmount, pendingAmount, taxPaid, reservedTax }: ReferralMonthTotals,
): ReferralWithdrawalQuote {
  const monthTotal = (paidAmount ?? 0) + (pendingAmount ?? 0) + amount;
  const due = referralWithdrawalTax(monthTotal) - (taxPaid ?? 0) - (reservedTax ?? 0);
  const taxAmount = Math.max(0, due);
  return { amount, taxAmount, releasedTax: Math.max(0, -due), totalRequired: amount + taxAmount };
}

/** The month that a withdrawal is taxed with ("2026-12"). It begins at midnight in Vietnam. */
export const referralWithdrawalMonth = (now: Date | number = Date.now()): { key: string } => ({
  key: vietnamDateKey(now).slice(0, 7),
});
