import { apiClient } from '@/core/api/apiClient';
import {
  type ReferralEarning,
  type ReferralWallet,
  type ReferralWithdrawalRequest,
  requireReferralEarnings,
  requireReferralWallet,
} from './referralRecords';
import {
  requireTopupRequest,
  requireTransactions,
  requireWalletAccount,
  type TopupOrder,
  type TopupRequest,
  type WalletAccount,
  type WalletTransaction,
} from './walletRecords';

const ONCE = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };

/** The account's wallets. Errors of the REST client pass through unchanged. */
export const walletService = {
  /** A driver's own wallet. */
  async me(signal: AbortSignal): Promise<WalletAccount> {
    return requireWalletAccount((await apiClient.get('/wallet/me', { signal })).data);
  },

  /** The driver's top-ups at this moment, read without retries. */
  async listTopups(signal: AbortSignal): Promise<TopupRequest[]> {
    const { data } = await apiClient.get('/wallet/me', { signal, ...ONCE });
    return requireWalletAccount(data).requests;
  },

  /** Newest first. All deductions for one ride are one movement. */
  async listTransactions(signal: AbortSignal): Promise<WalletTransaction[]> {
    const { data } = await apiClient.get('/wallet/transactions?groupRideDeductions=1', { signal });
    return requireTransactions(data);
  },

  /** Not to be sent twice: each call that arrives files another request. */
  async requestTopup(order: TopupOrder, signal: AbortSignal): Promise<TopupRequest> {
    const { data } = await apiClient.post('/wallet/topup-requests', order, { signal });
    return requireTopupRequest(data);
  },

  async referralWallet(signal?: AbortSignal): Promise<ReferralWallet> {
    return requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal })).data);
  },

  /** The reward wallet at this moment, read without retries. */
  async referralWalletNow(signal: AbortSignal): Promise<ReferralWallet> {
    return requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal, ...ONCE })).data);
  },

  /** All rewards, whether they have been added to the wallet yet or not. */
  async referralEarnings(signal: AbortSignal): Promise<ReferralEarning[]> {
    const { data } = await apiClient.get('/wallet/referral-transactions?historyVersion=2', { signal });
    return requireReferralEarnings(data);
  },

  /** Not to be sent twice: each call that arrives creates another withdrawal. */
  async requestReferralWithdrawal(request: ReferralWithdrawalRequest, signal: AbortSignal): Promise<ReferralWallet> {
    const { data } = await apiClient.post('/wallet/referral-withdrawals', request, { signal });
    return requireReferralWallet(data);
  },
};
