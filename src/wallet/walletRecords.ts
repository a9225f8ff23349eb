import { requireRecord, requireRows } from '@/core/api/answerFields';
import { amount, flag, list, number, type Readers, record, requiredText, text } from '@/core/api/readFields';

/** What a driver holds with the service. All amounts are whole dong. */
export interface WalletAccount {
  /** Negative: the driver owes it. */
  balance?: number | null;
  /** All that this driver has filed, also for other drivers. */
  requests: TopupRequest[];
  /** Where top-ups are transferred to. */
  payment?: TopupPayment | null;
  /** Top-ups by transfer are open only with version 1 and the reconciliation. */
  topupBankTransferVersion?: number | null;
  topupBankReconciliation?: boolean | null;
  /** What the driver writes into the transfer. */
  topupTransferContent?: string | null;
  minTopupVnd?: number | null;
}

export interface TopupPayment {
  bankName?: string | null;
  accountNumber?: string | null;
  accountName?: string | null;
  /** Its VietQR picture, readable without a session. */
  topupQrUrl?: string | null;
}

export interface TopupRequest {
  id: string;
  /** The driver whose wallet is credited. */
  actorId: string;
  /** PENDING, APPROVED; anything else was refused. */
  status: string;
  /** NaN when it cannot be read. */
  amount: number;
  /** What was written into the transfer. */
  note: string;
  createdAt: string;
  reviewedAt?: string | null;
  reviewNote?: string | null;
  /** With a new request: where it is transferred to. */
  payment?: TopupPayment | null;
}

/** What a driver says to have transferred. */
export interface TopupOrder {
  amount: number;
  /** What they wrote into the transfer: whom it is for. */
  note: string;
  payForAnother: boolean;
  bankTransfer: true;
  /** The account that they were shown. */
  receivingAccount: { bankName: string; accountNumber: string };
}

/** What has changed the balance. */
export interface WalletTransaction {
  id: string;
  type: string;
  /** Negative for money that left; NaN when it cannot be read. */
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

/** Without its requests nobody knows whether a top-up waits already: such an answer fails like none. */
export const requireWalletAccount = (answer: unknown): WalletAccount =>
  requireRecord(answer, record(WALLET), 'requests');

export const requireTopupRequest = (answer: unknown): TopupRequest =>
  requireRecord(answer, record(REQUEST), 'id', 'status');

export const requireTransactions = (answer: unknown): WalletTransaction[] => requireRows(answer, record(TRANSACTION));
