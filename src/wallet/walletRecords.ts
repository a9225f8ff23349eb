import { requireRecord, requireRows } from '@/core/api/answerFields';
import { amount, flag, list, number, type Readers, record, requiredText, text } from '@/core/api/readFields';

/** A driver's wallet. All amounts are whole dong. */
export interface WalletAccount {
  /** Negative if the driver owes money. */
  balance?: number | null;
  /** All top-ups that this driver has filed, also for other drivers. */
  requests: TopupRequest[];
  /** The bank account that receives top-ups. */
  payment?: TopupPayment | null;
  /** Top-ups by transfer are open only if this is 1 and `topupBankReconciliation` is true. */
  topupBankTransferVersion?: number | null;
  topupBankReconciliation?: boolean | null;
  /** The text that the driver must write into the transfer. */
  topupTransferContent?: string | null;
  minTopupVnd?: number | null;
}

export interface TopupPayment {
  bankName?: string | null;
  accountNumber?: string | null;
  accountName?: string | null;
  /** The address of the VietQR picture. It can be loaded without a session. */
  topupQrUrl?: string | null;
}

export interface TopupRequest {
  id: string;
  /** The driver whose wallet is credited. */
  actorId: string;
  /** "PENDING" or "APPROVED"; anything else means refused. */
  status: string;
  /** NaN if the server's value is not a number. */
  amount: number;
  /** The text in the transfer. */
  note: string;
  createdAt: string;
  reviewedAt?: string | null;
  reviewNote?: string | null;
  /** Sent with a new request: the bank account that receives the transfer. */
  payment?: TopupPayment | null;
}

/** A transfer as the driver reports it. */
export interface TopupOrder {
  amount: number;
  /** The text in the transfer; it names the driver whose wallet is credited. */
  note: string;
  payForAnother: boolean;
  bankTransfer: true;
  /** The account that the driver was shown. */
  receivingAccount: { bankName: string; accountNumber: string };
}

/** A movement that changed the balance. */
export interface WalletTransaction {
  id: string;
  type: string;
  /** Negative for money that left the wallet; NaN if the server's value is not a number. */
  amount: number;
  createdAt: string;
  description?: string | null;
}

const PAYMENT: Readers<TopupPayment> = { bankName: text, accountNumber: text, accountName: text, topupQrUrl: text };

const REQUEST: Readers<TopupRequest> = {
  id: requiredText,
  actorId: requiredText,
  status: requiredText,
  amount,
  note: requiredText,
  createdAt: requiredText,
  reviewedAt: text,
  reviewNote: text,
  payment: record(PAYMENT),
};

const TRANSACTION: Readers<WalletTransaction> = {
  id: requiredText,
  type: requiredText,
  amount,
  createdAt: requiredText,
  description: text,
};

const WALLET: Readers<WalletAccount> = {
  balance: number,
  requests: (value) => list(record(REQUEST))(value) ?? [],
  payment: record(PAYMENT),
  topupBankTransferVersion: number,
  topupBankReconciliation: flag,
  topupTransferContent: text,
  minTopupVnd: number,
};

/** Throws if the answer has no requests: nobody could tell whether a top-up is already pending. */
export const requireWalletAccount = (answer: unknown): WalletAccount =>
  requireRecord(answer, record(WALLET), 'requests');

export const requireTopupRequest = (answer: unknown): TopupRequest =>
  requireRecord(answer, record(REQUEST), 'id', 'status');

export const requireTransactions = (answer: unknown): WalletTransaction[] => requireRows(answer, record(TRANSACTION));
