import { formatCurrency } from '@/core/text/format';

/** A row of a wallet's history. */
export interface WalletHistoryItem {
  /** Unique within a list. */
  id: string;
  title: string;
  /** NaN if the server's value is not a number. */
  amount: number;
  createdAt: string;
  /** "posted" has changed the balance, "pending" may still do so, "rejected" and "informational" never will. */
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

/** Leaves out empty texts. */
export const detailLines = (...texts: (string | null | undefined)[]): string[] =>
  texts.filter((text): text is string => Boolean(text));

/** Sorts rows, newest first; rows of the same moment by their ids. */
export const byNewest = (a: WalletHistoryItem, b: WalletHistoryItem): number =>
  timeOf(b) - timeOf(a) || a.id.localeCompare(b.id);

const timeOf = ({ createdAt }: WalletHistoryItem) => Date.parse(createdAt) || 0;
