import { useCallback, useMemo, useState } from 'react';
import { formatCurrency } from '@/core/text/format';
import { walletService } from '@/wallet/walletService';

export interface ReferralBalance {
  /** Null until the balance has been read, and after a failure. */
  balanceVnd: number | null;
  loading: boolean;
  /** Reads the balance, for the choice of how to pay. Returns a function that cancels this. */
  read(): () => void;
  /** Reads the balance right before a booking that is paid from the wallet. Fails if it cannot be read. */
  readAnew(signal: AbortSignal): Promise<number>;
}

/** What the rider reads when the wallet does not cover the price. */
export const shortfallText = (shortfallVnd: number): string =>
  `Thiếu ${formatCurrency(shortfallVnd)} · Chọn phương thức khác`;

/** What the reward wallet holds. */
export function useReferralBalance(): ReferralBalance {
  const [balanceVnd, setBalance] = useState<number | null>(null);
  const [loading, setLoading] = useState(false);

  const read = useCallback(() => {
    let isWanted = true;
    const take = (balance: number | null) => {
      if (!isWanted) return;
      setBalance(balance);
      setLoading(false);
    };
    setLoading(true);
    walletService.referralWallet().then(
      ({ availableBalance }) => take(availableBalance),
      () => take(null),
    );
    return () => {
      isWanted = false;
      setLoading(false);
    };
  }, []);

  const readAnew = useCallback(async (signal: AbortSignal) => {
    const { availableBalance } = await walletService.referralWallet(signal);
    if (!signal.aborted) setBalance(availableBalance);
    return availableBalance;
  }, []);

  return useMemo(() => ({ balanceVnd, loading, read, readAnew }), [balanceVnd, loading, read, readAnew]);
}
