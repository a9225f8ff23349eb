import { useCallback, useEffect } from 'react';
import { useAppActive } from '@/core/screen/useAppActive';
import { useWalletReading } from '../useWalletReading';
import type { WalletTransaction } from '../walletRecords';
import { walletService } from '../walletService';

/** What has changed a driver's balance, read at each return to the screen and to the app. */
export function useDriverWalletHistory(enabled: boolean) {
  const isActive = useAppActive();
  const reading = useWalletReading<WalletTransaction[]>({
    name: 'driver-wallet-history',
    enabled,
    read: (signal) => walletService.listTransactions(signal),
    failure: { title: 'Chưa tải được lịch sử ví', text: 'Không tải được lịch sử.' },
  });
  const { value: entries, loading, error, read, stop } = reading;

  useEffect(() => {
    if (!isActive) return;
    void read('return');
    return stop;
  }, [isActive, read, stop]);

  const refresh = useCallback(() => read('return'), [read]);
  return { entries, loading, error, refresh };
}
