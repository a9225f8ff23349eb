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

/** The details of a row: what there is to say. */
export const detailLines = (...texts: (string | null | undefined)[]): string[] =>
  texts.filter((text): text is string => Boolean(text));

/** Sorts rows; those of the same moment keep the order of their ids. */
export const byNewest = (a: WalletHistoryItem, b: WalletHistoryItem): number =>
  timeOf(b) - timeOf(a) || a.id.localeCompare(b.id);

const timeOf = ({ createdAt }: WalletHistoryItem) => Date.parse(createdAt) || 0;
