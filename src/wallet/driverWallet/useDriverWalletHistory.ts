import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { useAppActive } from '@/core/screen/useAppActive';
import { useWalletReading } from '../useWalletReading';
import type { WalletTransaction } from '../walletRecords';
import { walletService } from '../walletService';

/**
 * What has changed a driver's balance, read at each return to the screen and to the app. `onChange` hears when it is
 * not what was shown: the balance has changed, too.
 */
export function useDriverWalletHistory(enabled: boolean, onChange?: () => void) {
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

  const known = useRef(entries);
  const tell = useEffectEvent(() => onChange?.());
  useEffect(() => {
    const before = known.current;
    known.current = entries;
    if (before && entries && movementsOf(before) !== movementsOf(entries)) tell();
  }, [entries]);

  const refresh = useCallback(() => read('return'), [read]);
  return { entries, loading, error, refresh };
}

const movementsOf = (entries: WalletTransaction[]) => entries.map(({ id, amount }) => `${id}:${amount}`).join();
