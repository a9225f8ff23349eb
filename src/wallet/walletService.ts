import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache } from '@/core/api/memoryReadCache';
import { type ReferralWallet, requireReferralWallet } from './referralRecords';

interface ReferralWalletOptions {
  /** Ask the server even if the last answer is fresh. */
  force?: boolean;
  signal?: AbortSignal;
  skipNetworkNotice?: boolean;
}

const referralWallet = createMemoryReadCache<ReferralWallet>(0); // only joins screens that ask at the same time

/** The account's money with the service. Failures pass on as the REST client raised them. */
export const walletService = {
  /** A reading with a signal of its own, or without the network notice, is shared with nobody. */
  referralWallet({ force, signal, skipNetworkNotice }: ReferralWalletOptions = {}): Promise<ReferralWallet> {
    const read = async () =>
      requireReferralWallet((await apiClient.get('/wallet/referral-wallet', { signal, skipNetworkNotice })).data);
    return signal || skipNetworkNotice ? read() : referralWallet.get(read, { force });
  },
};
