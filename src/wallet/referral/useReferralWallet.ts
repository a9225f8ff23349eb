import { useCallback, useEffect, useMemo } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import type { ReferralEarning, ReferralWallet } from '../referralRecords';
import { useWalletReading } from '../useWalletReading';
import { walletService } from '../walletService';
import { buildReferralWalletHistory } from './referralHistoryRows';

const openPages = new Set<(wallet: ReferralWallet) => void>();

/** Shows what the server has confirmed on all open pages of the wallet: their next reading may be slow, or fail. */
export function showConfirmedWallet(wallet: ReferralWallet): void {
  for (const show of openPages) show(wallet);
}

/** The reward wallet, read at each return to the screen; with the rewards for a screen that shows its history. */
export function useReferralWallet(withHistory: boolean) {
  const wallet = useWalletReading<ReferralWallet>({
    name: 'referral-wallet',
    enabled: true,
    read: (signal, reason) =>
      reason === 'press'
        ? runNetworkAction(signal, () => walletService.referralWallet({ signal }))
        : walletService.referralWallet({ skipNetworkNotice: reason === 'check' }),
    failure: { title: 'Không tải được ví', text: 'Không tải được ví. Vui lòng thử lại.' },
  });
  const rewards = useWalletReading<ReferralEarning[]>({
    name: 'referral-earnings',
    enabled: withHistory,
    read: () => walletService.referralEarnings(),
    failure: { text: 'Chưa tải được thưởng giới thiệu. Vui lòng thử lại.' },
  });
  const isWalletThere = wallet.error === null && !wallet.loading && !wallet.refreshing;
  useOperationErrorPopup(isWalletThere && !rewards.refreshing ? rewards.error : null); // one alert for both is enough
  const { read, stop, update } = wallet;
  const { read: readRewards } = rewards;

  useEffect(() => {
    void read('return');
    void readRewards('return');
  }, [read, readRewards]);

  useEffect(() => {
    const show = (confirmed: ReferralWallet) => update(() => confirmed);
    openPages.add(show);
    return () => void openPages.delete(show);
  }, [update]);

  const refresh = useCallback(() => Promise.all([read('press'), readRewards('press')]), [read, readRewards]);
  /** After a request: a reading under way may not know it yet. */
  const check = useCallback(() => {
    stop();
    void read('check');
  }, [read, stop]);

  const history = useMemo(() => {
    const { entries, withdrawals } = wallet.value ?? {};
    return buildReferralWalletHistory(entries ?? [], withdrawals ?? [], rewards.value ?? []);
  }, [wallet.value, rewards.value]);

  return {
    wallet: wallet.value,
    loading: wallet.loading,
    refreshing: wallet.refreshing || rewards.refreshing,
    hasFailed: wallet.error !== null,
    history,
    historyLoading: rewards.loading,
    historyHasFailed: rewards.error !== null,
    refresh,
    check,
  };
}

export type ReferralAccount = ReturnType<typeof useReferralWallet>;

/** Why nothing can be withdrawn; null while it can. */
export const disabledReasonOf = ({ withdrawalsEnabled, withdrawalDisabledReason }: ReferralWallet): string | null =>
  withdrawalsEnabled ? null : withdrawalDisabledReason || 'Tính năng rút tiền đang tạm khóa.';
