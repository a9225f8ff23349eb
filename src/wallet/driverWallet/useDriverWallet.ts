import { extractFormError } from '@/core/api/apiErrors';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { WalletAccount } from '../walletRecords';
import { walletService } from '../walletService';

const NOT_LOADED = 'Không tải được ví.';

export function useDriverWallet() {
  const { value, error, refreshing, refresh, readAgain, take } = useServerRecord<WalletAccount>({
    subject: 'driver-wallet',
    read: ({ signal }) => walletService.me(signal),
    failure: { title: 'Chưa tải được ví', text: NOT_LOADED },
  });
  return {
    wallet: value,
    loading: value === null && error === null,
    refreshing,
    error: error === null ? null : (extractFormError(error, NOT_LOADED) ?? NOT_LOADED),
    refresh,
    readAgain,
    update: (change: (wallet: WalletAccount) => WalletAccount) => value && take(change(value)),
  };
}
