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

/** The rewards that an account holds. All amounts are whole dong. */
export interface ReferralWallet {
  role: UserRole;
  totalBalance?: number | null;
  /** Promised to withdrawals and rides that are under way. */
  heldBalance?: number | null;
  /** What can be spent. */
  availableBalance: number;
  withdrawalsEnabled: boolean;
  withdrawalDisabledReason?: string | null;
  entries?: ReferralWalletEntry[] | null;
  withdrawals?: ReferralWithdrawal[] | null;
  withdrawalMonth?: ReferralMonthTotals | null;
}

export interface ReferralWalletEntry {
  id: string;
  /** WITHDRAWAL, or a ride paid from the wallet and its refund. */
  kind: string;
  /** Negative for money that left. */
  amount?: number | null;
  createdAt: string;
  description?: string | null;
}

export interface ReferralWithdrawal {
  id: string;
  /** PENDING, PAID; anything else was refused. */
  status: string;
  amount?: number | null;
  /** With the tax that is held. */
  totalDebit?: number | null;
  taxReserved?: number | null;
  bankAccountMasked: string;
  reviewNote?: string | null;
  createdAt: string;
  reviewedAt?: string | null;
}

/** What the tax of this month is computed on. */
export interface ReferralMonthTotals {
  /** "2026-01", in Vietnam. */
  month: string;
  paidAmount?: number | null;
  pendingAmount?: number | null;
  taxPaid?: number | null;
  reservedTax?: number | null;
}

/** Where a withdrawal goes. */
export interface ReferralWithdrawalRequest {
  amount: number;
  bankName: string;
  /** 6 to 24 digits. */
  bankAccount: string;
  /** In capitals. */
  bankAccountHolder: string;
}

/** What the account was rewarded with for inviting somebody. */
export interface ReferralEarning {
  id: string;
  /** NaN when it cannot be read. */
  netAmount: number;
  createdAt: string;
  /** When the wallet got it; null while it waits. */
  creditedAt?: string | null;
  /** When it was taken back. */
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

/** An answer that does not say what can be spent fails like no answer. */
export function requireReferralWallet(answer: unknown): ReferralWallet {
  if (!isRecord(answer) || !Number.isFinite(answer.availableBalance)) {
    throw new Error('Chưa đọc được ví thưởng. Vui lòng thử lại.');
  }
  return readFields(answer, WALLET);
}

export const requireReferralEarnings = (answer: unknown): ReferralEarning[] =>
  requireRows(fieldsOf(answer).items, record(EARNING));
