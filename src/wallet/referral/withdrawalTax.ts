import { vietnamDateKey } from '@/core/text/vietnamDay';
import type { ReferralMonthTotals } from '../referralRecords';

/** If a month's withdrawals reach this total, all of them are taxed. */
export const REFERRAL_WITHDRAWAL_TAX_THRESHOLD = 2_000_000;
export const REFERRAL_WITHDRAWAL_TAX_PERCENT = 10;

/** What a withdrawal costs the wallet, in whole dong. */
export interface ReferralWithdrawalQuote {
  /** The user receives this amount in full. */
  amount: number;
  /** Held in addition to the amount. */
  taxAmount: number;
  /** Tax of this month that was held or paid but is not owed. It can be spent, too. */
  releasedTax: number;
  totalRequired: number;
}

export const referralWithdrawalTax = (monthTotal: number): number =>
  monthTotal < REFERRAL_WITHDRAWAL_TAX_THRESHOLD ? 0 : Math.round((monthTotal * REFERRAL_WITHDRAWAL_TAX_PERCENT) / 100);

/** The withdrawal that reaches the threshold also pays the tax of the earlier ones. */
export function quoteReferralWithdrawal(
  amount: number,
  { paidAmount, pendingAmount, taxPaid, reservedTax }: ReferralMonthTotals,
): ReferralWithdrawalQuote {
  const monthTotal = (paidAmount ?? 0) + (pendingAmount ?? 0) + amount;
  const due = referralWithdrawalTax(monthTotal) - (taxPaid ?? 0) - (reservedTax ?? 0);
  const taxAmount = Math.max(0, due);
  return { amount, taxAmount, releasedTax: Math.max(0, -due), totalRequired: amount + taxAmount };
}

/** The month in which a withdrawal is taxed ("2026-12"), in Vietnam's time. */
export const referralWithdrawalMonth = (now: Date | number = Date.now()): { key: string } => ({
  key: vietnamDateKey(now).slice(0, 7),
});
