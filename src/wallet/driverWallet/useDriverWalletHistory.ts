import { useServerRecord } from '@/core/screen/useServerRecord';
import type { WalletTransaction } from '../walletRecords';
import { walletService } from '../walletService';

/** The movements that changed a driver's balance. */
export function useDriverWalletHistory() {
  const {
    value: entries,
    loading,
    error,
    refresh,
  } = useServerRecord<WalletTransaction[]>({
    subject: 'driver-wallet-history',
    read: ({ signal }) => walletService.listTransactions(signal),
    failure: { title: 'Chưa tải được lịch sử ví', text: 'Không tải được lịch sử.' },
  });
  return { entries, loading, error, refresh };
}
