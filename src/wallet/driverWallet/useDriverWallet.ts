import { useCallback, useEffect } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { useWalletReading } from '../useWalletReading';
import type { WalletAccount } from '../walletRecords';
import { walletService } from '../walletService';

/** A driver's wallet, read at each return to the screen. For riders (`enabled` false) nothing is read. */
export function useDriverWallet(enabled = true) {
  const reading = useWalletReading<WalletAccount>({
    name: 'driver-wallet',
    enabled,
    read: (signal, reason) =>
      reason === 'press' ? runNetworkAction(signal, () => walletService.me(signal)) : walletService.me(),
    failure: { title: 'Chưa tải được ví', text: 'Không tải được ví.' },
  });
  const { value: wallet, loading, refreshing, error, read, stop, update } = reading;

  useEffect(() => void read('return'), [read]);

  const refresh = useCallback(() => read('press'), [read]);
  /** After a change that a reading under way may not know yet. */
  const readAnew = useCallback(() => {
    stop();
    void read('return');
  }, [read, stop]);
  return { wallet, loading, refreshing, error, refresh, readAnew, update };
}
