import { fieldsOf, requireRows } from '@/core/api/answerFields';
import {
  amount,
  isRecord,
  isTrue,
  list,
  number,
  type Readers,
  readFields,
  record,
  requiredText,
  text,
} from '@/core/api/readFields';
import type { UserRole } from '@/core/config/appVariant';

/** An account's wallet of rewards. All amounts are whole dong. */
export interface ReferralWallet {
  role: UserRole;
  totalBalance?: number | null;
  /** Reserved for open withdrawals and rides. */
  heldBalance?: number | null;
  /** What can be spent now. */
  availableBalance: number;
  withdrawalsEnabled: boolean;
  withdrawalDisabledReason?: string | null;
  entries?: ReferralWalletEntry[] | null;
  withdrawals?: ReferralWithdrawal[] | null;
  withdrawalMonth?: ReferralMonthTotals | null;
}

export interface ReferralWalletEntry {
  id: string;
  /** "WITHDRAWAL", or anything else for a ride paid from the wallet or its refund. */
  kind: string;
  /** Negative for money that left the wallet. */
  amount?: number | null;
  createdAt: string;
  description?: string | null;
}

export interface ReferralWithdrawal {
  id: string;
  /** "PENDING" or "PAID"; anything else means refused. */
  status: string;
  amount?: number | null;
  /** The amount with the held tax. */
  totalDebit?: number | null;
  taxReserved?: number | null;
  bankAccountMasked: string;
  reviewNote?: string | null;
  createdAt: string;
  reviewedAt?: string | null;
}

/** The totals from which this month's tax is computed. */
export interface ReferralMonthTotals {
  /** "2026-01", in Vietnam's time. */
  month: string;
  paidAmount?: number | null;
  pendingAmount?: number | null;
  taxPaid?: number | null;
  reservedTax?: number | null;
}

/** The amount of a withdrawal, and the bank account that receives it. */
export interface ReferralWithdrawalRequest {
  amount: number;
  bankName: string;
  /** 6 to 24 digits. */
  bankAccount: string;
  /** In capitals. */
  bankAccountHolder: string;
}

/** A reward for inviting somebody. */
export interface ReferralEarning {
  id: string;
  /** NaN if the server's value is not a number. */
  netAmount: number;
  createdAt: string;
  /** When the reward was added to the wallet; null while it is pending. */
  creditedAt?: string | null;
  /** When the reward was taken back. */
  reversedAt?: string | null;
  description?: string | null;
}

const ENTRY: Readers<ReferralWalletEntry> = {
  id: requiredText,
  kind: requiredText,
  amount: number,
  createdAt: requiredText,
  description: text,
};

const EARNING: Readers<ReferralEarning> = {
  id: requiredText,
  netAmount: amount,
  createdAt: requiredText,
  creditedAt: text,
  reversedAt: text,
  description: text,
};

const WITHDRAWAL: Readers<ReferralWithdrawal> = {
  id: requiredText,
  status: requiredText,
  amount: number,
  totalDebit: number,
  taxReserved: number,
  bankAccountMasked: requiredText,
  reviewNote: text,
  createdAt: requiredText,
  reviewedAt: text,
};

const MONTH: Readers<ReferralMonthTotals> = {
  month: requiredText,
  paidAmount: number,
  pendingAmount: number,
  taxPaid: number,
  reservedTax: number,
};

const WALLET: Readers<ReferralWallet> = {
  role: requiredText<UserRole>,
  totalBalance: number,
  heldBalance: number,
  availableBalance: Number,
  withdrawalsEnabled: isTrue,
  withdrawalDisabledReason: text,
  entries: list(record(ENTRY)),
  withdrawals: list(record(WITHDRAWAL)),
  withdrawalMonth: record(MONTH),
};

/** Throws if the answer does not say what can be spent. */
export function requireReferralWallet(answer: unknown): ReferralWallet {
  if (!isRecord(answer) || !Number.isFinite(answer.availableBalance)) {
    throw new Error('Chưa đọc được ví thưởng. Vui lòng thử lại.');
  }
  return readFields(answer, WALLET);
}

export const requireReferralEarnings = (answer: unknown): ReferralEarning[] =>
  requireRows(fieldsOf(answer).items, record(EARNING));
