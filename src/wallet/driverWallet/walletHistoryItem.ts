import { formatCurrency } from '@/core/text/format';

/** A row of a wallet's history. */
export interface WalletHistoryItem {
  /** Unique within a list. */
  id: string;
  title: string;
  /** NaN when it cannot be read. */
  amount: number;
  createdAt: string;
  /** Only what is posted has changed the balance; informational: it never will. */
  state: 'posted' | 'pending' | 'rejected' | 'informational';
  statusLabel?: string;
  details: string[];
}

/** "+50.000 ₫". Only amounts that have changed the balance carry a sign. */
export function formatWalletHistoryAmount({ amount, state }: Pick<WalletHistoryItem, 'amount' | 'state'>): string {
  if (!Number.isFinite(amount)) return '—';
  const sign = state !== 'posted' || amount === 0 ? '' : amount > 0 ? '+' : '−';
  return sign + formatCurrency(Math.abs(amount));
}
