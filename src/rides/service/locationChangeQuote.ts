import { isPriceSummary, type PriceSummary } from '../record/priceSummary';
import type { Time } from '../record/ride';

/** What a running ride would cost with another pickup or drop-off. */
export interface LocationChangeQuote {
  /** The new point leaves the ride as it is. */
  unchanged: boolean;
  priceSummary: PriceSummary;
  /** New total less the old one. */
  differenceVnd: number;
  previousTotalVnd: number;
  /** What this change of the drop-off costs by itself. */
  changeFeeVnd?: number;
  /** Binds the change to this price until `expiresAt`. */
  quoteToken?: string;
  expiresAt?: Time;
}

/** The quote, unless something is missing that the rider has to see or that the change needs. */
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
