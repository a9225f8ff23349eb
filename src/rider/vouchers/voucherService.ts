import { rowsIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { isRecord, list, type Readers, readFields, requiredText, text } from '@/core/api/readFields';
import { steadyNow } from '@/core/clock/steadyNow';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { AppliedVoucher } from '@/rides/record/bookingTypes';
import { isPriceSummary, type PriceSummary, readNumber } from '@/rides/record/priceSummary';
import { RIDE_ESTIMATE_TTL_MS } from '@/rides/store/rideEstimate';

/** A promotion code of the rider's. */
export interface Voucher {
  id: string;
  code: string;
  discountType: 'PERCENT' | 'FIXED';
  /** Percent, or dong. */
  discountValue: number;
  /** The most that a percentage takes off. */
  maxDiscount?: number | null;
  minFareAmount?: number | null;
  /** Empty and missing: all. */
  allowedPaymentMethods?: string[] | null;
  expiresAt?: string | null;
  maxUses?: number | null;
  usedCount?: number | null;
  /** MANUAL: typed by the rider, who does not own it. */
  source?: string | null;
}

declare module '@/core/screen/routes' {
  interface RouteRecords {
    voucher: Voucher;
  }
}

export type VoucherPreviewItem = AppliedVoucher;

/** What codes are worth on one fare. */
export interface VoucherPreview {
  /** 0: they give nothing for this booking. */
  discountAmount: number;
  /** Type and value of a code that was checked alone. */
  discountType?: Voucher['discountType'];
  discountValue?: number;
  /** The codes one by one; may be missing. */
  items: VoucherPreviewItem[];
  /** The price after the discount. Without it nothing is confirmed. */
  priceSummary: PriceSummary | null;
}

/** What codes are worth on several fares, in their order. */
export interface VoucherPriceSummaries {
  discounts: number[];
  /** null: this one cannot be read. */
  priceSummaries: (PriceSummary | null)[];
}

const INCOMPLETE_TEXT = 'Chưa tải được giá sau ưu đãi. Thử lại.';

const ownVouchers = createMemoryReadCache<Voucher[]>(30_000);

/** The discounts are the server's alone; the app computes none. */
export const voucherService = {
  mine: (options?: { force?: boolean }): Promise<Voucher[]> =>
    ownVouchers.get(async () => rowsIn((await apiClient.get<unknown>('/vouchers/mine')).data, readVoucher), options),

  preview: (code: string, fareAmount: number, paymentMethod: PaymentMethod, token?: string, signal?: AbortSignal) =>
    checkPrice({ code, fareAmount, paymentMethod, fareQuoteToken: token }, signal),

  /** Several codes together. */
  previewMany: (
    codes: string[],
    fareAmount: number,
    paymentMethod: PaymentMethod,
    token?: string,
    signal?: AbortSignal,
  ) => checkPrice({ codes, fareAmount, paymentMethod, fareQuoteToken: token }, signal),

  /** The same codes on the fares of several vehicles. `fareQuoteTokens` has "" where a quote has none. */
  async previewPriceSummaries(
    codes: string[],
    fareAmounts: number[],
    fareQuoteTokens: string[],
    paymentMethod: PaymentMethod,
    signal?: AbortSignal,
  ): Promise<VoucherPriceSummaries> {
    const body = { codes, fareAmounts, fareQuoteTokens, paymentMethod };
    const { data } = await apiClient.post<unknown>('/vouchers/preview-multi', body, { signal, ...CHANGES_NOTHING });
    const { discounts, priceSummaries } = isRecord(data) ? data : {};
    // A vehicle must never be shown with the price of another one.
    if (!Array.isArray(priceSummaries) || priceSummaries.length !== fareAmounts.length)
      throw new Error(INCOMPLETE_TEXT);
    return {
      discounts: fareAmounts.map((_, index) => amountIn(Array.isArray(discounts) && discounts[index]) ?? 0),
      priceSummaries: priceSummaries.map((summary) => (isPriceSummary(summary) ? summary : null)),
    };
  },
};

const CHANGES_NOTHING = { retryTransientRead: true };

interface PriceCheck {
  code?: string;
  codes?: string[];
  fareAmount: number;
  paymentMethod: PaymentMethod;
  fareQuoteToken?: string;
}

/** They hold as long as a quote: the list asks what its choice is worth, and the booking would ask the same again. */
const confirmed = new Map<string, { preview: VoucherPreview; expiresAt: number }>();

/** A booking has ended, and may have used codes up. */
export const forgetVoucherPreviews = (): void => confirmed.clear();
registerAccountCacheClearer(forgetVoucherPreviews);

async function checkPrice(check: PriceCheck, signal?: AbortSignal): Promise<VoucherPreview> {
  const question = JSON.stringify(check);
  for (const [asked, { expiresAt }] of confirmed) if (expiresAt <= steadyNow()) confirmed.delete(asked);
  const known = confirmed.get(question);
  if (known) return known.preview;

  const { data } = await apiClient.post<unknown>('/vouchers/preview', check, { signal, ...CHANGES_NOTHING });
  const preview = readPreview(data);
  if (preview.priceSummary) confirmed.set(question, { preview, expiresAt: steadyNow() + RIDE_ESTIMATE_TTL_MS });
  return preview;
}

/** An amount may come as a text. */
function amountIn(value: unknown): number | null {
  const amount = readNumber(value);
  return Number.isFinite(amount) ? amount : null;
}

const typeIn = (value: unknown): Voucher['discountType'] => (value === 'PERCENT' ? 'PERCENT' : 'FIXED');

const VOUCHER: Readers<Voucher> = {
  id: requiredText,
  code: requiredText,
  discountType: typeIn,
  discountValue: readNumber,
  maxDiscount: amountIn,
  minFareAmount: amountIn,
  allowedPaymentMethods: list(text),
  expiresAt: text, // not read as a time: a wrong one is told to the rider
  maxUses: amountIn,
  usedCount: amountIn,
  source: text,
};

function readVoucher(value: unknown): Voucher | null {
  const voucher = isRecord(value) && readFields(value, VOUCHER);
  return voucher && voucher.code !== '' && Number.isFinite(voucher.discountValue) ? voucher : null;
}

function readPreview(value: unknown): VoucherPreview {
  const { discountAmount, discountType, discountValue, items, priceSummary } = isRecord(value) ? value : {};
  return {
    discountAmount: amountIn(discountAmount) ?? 0,
    ...(discountType != null && { discountType: typeIn(discountType) }),
    ...(amountIn(discountValue) !== null && { discountValue: readNumber(discountValue) }),
    items: rowsIn(items, readItem),
    priceSummary: isPriceSummary(priceSummary) ? priceSummary : null,
  };
}

function readItem(value: unknown): VoucherPreviewItem | null {
  const { code, discountType, discountValue, discountAmount } = isRecord(value) ? value : {};
  if (typeof code !== 'string' || !code) return null;
  return {
    code,
    discountType: typeIn(discountType),
    discountValue: amountIn(discountValue) ?? 0,
    discountAmount: amountIn(discountAmount) ?? 0,
  };
}
