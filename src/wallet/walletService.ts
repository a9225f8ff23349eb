import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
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

interface ReferralWalletOptions {
  /** Ask the server even if the last answer is fresh. */
  force?: boolean;
  signal?: AbortSignal;
  skipNetworkNotice?: boolean;
}

const ONCE = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };

// They only join screens that ask at the same time.
const account = createMemoryReadCache<WalletAccount>(0);
const referralWallet = createMemoryReadCache<ReferralWallet>(0);
const referralEarnings = createMemoryReadCache<ReferralEarning[]>(0);

/** The account's money with the service. Failures pass on as the REST client raised them. */
export const walletService = {
  /** A driver's own wallet. A reading with a signal is shared with nobody. */
  me(signal?: AbortSignal): Promise<WalletAccount> {
    const read = async () => requireWalletAccount((await apiClient.get('/wallet/me', { signal })).data);
    return signal ? read() : account.get(read);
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
    account.clear();
    try {
      const { data } = await apiClient.post('/wallet/topup-requests', order, { signal });
      return requireTopupRequest(data);
    } finally {
      account.clear(); // a failed one may have been filed, too
    }
  },

  /** A reading with a signal of its own, or without the network notice, is shared with nobody. */
  referralWallet({ force, signal, skipNetworkNotice }: ReferralWalletOptions = {}): Promise<ReferralWallet> {
    const read = async () =>
      requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal, skipNetworkNotice })).data);
    return signal || skipNetworkNotice ? read() : referralWallet.get(read, { force });
  },

  /** As it stands at this moment, asked for once. */
  async referralWalletNow(signal: AbortSignal): Promise<ReferralWallet> {
    return requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal, ...ONCE })).data);
  },

  /** The rewards, whether the wallet has them already or not. */
  referralEarnings: (): Promise<ReferralEarning[]> =>
    referralEarnings.get(async () =>
      requireReferralEarnings((await apiClient.get('/wallet/referral-transactions?historyVersion=2')).data),
    ),

  /** Each call that arrives asks for a payout of its own. */
  async requestReferralWithdrawal(request: ReferralWithdrawalRequest, signal: AbortSignal): Promise<ReferralWallet> {
    referralWallet.clear();
    try {
      const { data } = await apiClient.post('/wallet/referral-withdrawals', request, { signal });
      return requireReferralWallet(data);
    } finally {
      referralWallet.clear(); // a failed one may have been taken, too
    }
  },
};
