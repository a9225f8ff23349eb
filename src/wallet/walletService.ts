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

/** The account's money with the service. Failures pass on as the REST client raised them. */
export const walletService = {
  /** A driver's own wallet. */
  async me(signal: AbortSignal): Promise<WalletAccount> {
    return requireWalletAccount((await apiClient.get('/wallet/me', { signal })).data);
  },

  /** The driver's top-ups at this moment, asked for once. */
  async listTopups(signal: AbortSignal): Promise<TopupRequest[]> {
    const { data } = await apiClient.get('/wallet/me', { signal, ...ONCE });
    return requireWalletAccount(data).requests;
  },

  /** Newest first; what one ride has cost is one movement. */
  async listTransactions(signal: AbortSignal): Promise<WalletTransaction[]> {
    const { data } = await apiClient.get('/wallet/transactions?groupRideDeductions=1', { signal });
    return requireTransactions(data);
  },

  /** Each call that arrives files a request of its own. */
  async requestTopup(order: TopupOrder, signal: AbortSignal): Promise<TopupRequest> {
    const { data } = await apiClient.post('/wallet/topup-requests', order, { signal });
    return requireTopupRequest(data);
  },

  async referralWallet(signal?: AbortSignal): Promise<ReferralWallet> {
    return requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal })).data);
  },

  /** As it stands at this moment, asked for once. */
  async referralWalletNow(signal: AbortSignal): Promise<ReferralWallet> {
    return requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal, ...ONCE })).data);
  },

  /** The rewards, whether the wallet has them already or not. */
  async referralEarnings(signal: AbortSignal): Promise<ReferralEarning[]> {
    const { data } = await apiClient.get('/wallet/referral-transactions?historyVersion=2', { signal });
    return requireReferralEarnings(data);
  },

  /** Each call that arrives asks for a payout of its own. */
  async requestReferralWithdrawal(request: ReferralWithdrawalRequest, signal: AbortSignal): Promise<ReferralWallet> {
    const { data } = await apiClient.post('/wallet/referral-withdrawals', request, { signal });
    return requireReferralWallet(data);
  },
};
