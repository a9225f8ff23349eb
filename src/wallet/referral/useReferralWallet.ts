import { useEffect, useMemo } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { ReferralEarning, ReferralWallet } from '../referralRecords';
import { walletService } from '../walletService';
import { buildReferralWalletHistory } from './referralHistoryRows';

const openPages = new Set<(wallet: ReferralWallet) => void>();

/** Shows the wallet that the server has just confirmed on all open pages: their next read may be slow or fail. */
export function showConfirmedWallet(wallet: ReferralWallet): void {
  for (const show of openPages) show(wallet);
}

/** The reward wallet. `withHistory` also reads the rewards, for screens that show the movements. */
export function useReferralWallet(withHistory: boolean) {
  const wallet = useServerRecord<ReferralWallet>({
    subject: 'referral-wallet',
    read: ({ signal }) => walletService.referralWallet(signal),
    failure: { title: 'Không tải được ví', text: 'Không tải được ví. Vui lòng thử lại.' },
  });
  const rewards = useServerRecord<ReferralEarning[]>({
    subject: withHistory ? 'referral-earnings' : null,
    read: ({ signal }) => walletService.referralEarnings(signal),
  });
  const areRewardsMissing = rewards.value === null && rewards.error !== null && !rewards.loading;
  // If the wallet failed as well, its own alert is enough.
  const isWalletRead = wallet.error === null && !wallet.loading;
  useOperationErrorPopup(
    areRewardsMissing && isWalletRead
      ? extractFormError(rewards.error, 'Chưa tải được thưởng giới thiệu. Vui lòng thử lại.')
      : null,
  );

  const { take } = wallet;
  useEffect(() => {
    openPages.add(take);
    return () => void openPages.delete(take);
  }, [take]);

  const history = useMemo(() => {
    const { entries, withdrawals } = wallet.value ?? {};
    return buildReferralWalletHistory(entries ?? [], withdrawals ?? [], rewards.value ?? []);
  }, [wallet.value, rewards.value]);

  return {
    wallet: wallet.value,
    history,
    isHistoryThere: wallet.value !== null && (rewards.value !== null || rewards.error !== null),
    hasFailed: wallet.error !== null || rewards.error !== null,
    refreshing: wallet.refreshing || rewards.refreshing,
    refresh: () => Promise.all([wallet.refresh(), rewards.refresh()]),
    readAgain: wallet.readAgain,
  };
}

export type ReferralAccount = ReturnType<typeof useReferralWallet>;

/** Why withdrawals are closed, or null if they are open. */
export const disabledReasonOf = ({ withdrawalsEnabled, withdrawalDisabledReason }: ReferralWallet): string | null =>
  withdrawalsEnabled ? null : withdrawalDisabledReason || 'Tính năng rút tiền đang tạm khóa.';
