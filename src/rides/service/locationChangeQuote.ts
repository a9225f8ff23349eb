import { isPriceSummary, type PriceSummary } from '../record/priceSummary';
import type { Time } from '../record/ride';

/** What a running ride would cost with another pickup or drop-off. */
export interface LocationChangeQuote {
  /** The new point changes nothing about the ride. */
  unchanged: boolean;
  priceSummary: PriceSummary;
  /** The new total minus the old one. */
  differenceVnd: number;
  previousTotalVnd: number;
  /** The fee for this change of the drop-off. */
  changeFeeVnd?: number;
  /** Sent with the change. It guarantees this price until `expiresAt`. */
  quoteToken?: string;
  expiresAt?: Time;
}

/** Reads the quote. Fails if an amount is missing that the rider must see, or the token that the change needs. */
export function readLocationChangeQuote(kind: 'pickup' | 'dropoff', answer: unknown): LocationChangeQuote {
  const quote = (answer ?? {}) as LocationChangeQuote;
  const isComplete =
    typeof quote.unchanged === 'boolean' &&
    isPriceSummary(quote.priceSummary) &&
    Number.isFinite(quote.differenceVnd) &&
    isFee(quote.previousTotalVnd) &&
    (kind === 'pickup' || isFee(quote.changeFeeVnd)) &&
    (quote.unchanged || isBinding(quote));
  if (!isComplete) throw new Error('Chưa có tổng tiền đổi điểm hợp lệ. Vui lòng thử lại.');
  return quote;
}

const isFee = (amount: number | undefined) => Number.isFinite(amount) && Number(amount) >= 0;

const isBinding = ({ quoteToken, expiresAt }: LocationChangeQuote) =>
  typeof quoteToken === 'string' && quoteToken !== '' && !Number.isNaN(Date.parse(String(expiresAt)));
