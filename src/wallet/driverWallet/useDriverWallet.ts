import { useCallback, useEffect } from 'react';
import { runNetworkAction } from '@/core/network/networkAction';
import { onAppState } from '@/platform/appState';
import { type ReadingReason, useWalletReading } from '../useWalletReading';
import type { WalletAccount } from '../walletRecords';
import { walletService } from '../walletService';

/** A driver's wallet, read at each return to the screen and to the app. For riders (`enabled` false) nothing is read. */
export function useDriverWallet(enabled = true) {
  const reading = useWalletReading<WalletAccount>({
    name: 'driver-wallet',
    enabled,
    read(signal, reason) {
      if (reason === 'press') return runNetworkAction(signal, () => walletService.me(signal));
      return reason === 'look' ? walletService.me(signal) : walletService.me();
    },
    failure: { title: 'Chưa tải được ví', text: 'Không tải được ví.' },
  });
  const { value: wallet, loading, refreshing, error, read, stop, update } = reading;

  useEffect(() => void read('return'), [read]);

  const refresh = useCallback(() => read('press'), [read]);
  /** After a change that a reading under way may not know yet. */
  const readAnew = useCallback(
    (reason: ReadingReason = 'return') => {
      stop();
      void read(reason);
    },
    [read, stop],
  );

  // Top-ups are reviewed while the driver looks into another app, and a refused one moves no money.
  useEffect(() => onAppState((app) => app === 'active' && readAnew('look')), [readAnew]);

  return { wallet, loading, refreshing, error, refresh, readAnew, update };
}
