import { requireRows, rowsIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { createMemoryReadCache, registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { isRecord, list, type Readers, readFields, requiredText, text } from '@/core/api/readFields';
import { steadyNow } from '@/core/clock/steadyNow';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { AppliedVoucher } from '@/rides/record/bookingTypes';
import { isPriceSummary, type PriceSummary, readNumber } from '@/rides/record/priceSummary';

/** A promotion code of the rider's. */
export interface Voucher {
  id: string;
  code: string;
  discountType: 'PERCENT' | 'FIXED';
  /** Percent, or dong. */
  discountValue: number;
  /** The limit for the discount of a percentage. */
  maxDiscount?: number | null;
  minFareAmount?: number | null;
  /** If empty or missing, all are allowed. */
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

/** The discount that codes give on one fare. */
export interface VoucherPreview {
  /** 0 if the codes give no discount for this booking. */
  discountAmount: number;
  /** Type and value of a code that was checked alone. */
  discountType?: Voucher['discountType'];
  discountValue?: number;
  /** The codes one by one; empty if the answer does not list them. */
  items: VoucherPreviewItem[];
  /** The price after the discount. Without it, the discount is not confirmed. */
  priceSummary: PriceSummary | null;
}

/** The discounts that codes give on several fares, in their order. */
export interface VoucherPriceSummaries {
  discounts: number[];
  /** Null for a price that cannot be read. */
  priceSummaries: (PriceSummary | null)[];
}

const INCOMPLETE_TEXT = 'Chưa tải được giá sau ưu đãi. Thử lại.';

const FRESH_MS = 30_000;

const ownVouchers = createMemoryReadCache<Voucher[]>(FRESH_MS);

/** All discounts come from the server; the app calculates none. */
export const voucherService = {
  mine: (options?: { force?: boolean }): Promise<Voucher[]> =>
    ownVouchers.get(
      async () => requireRows((await apiClient.get<unknown>('/vouchers/mine')).data, readVoucher),
      options,
    ),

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
  previewPriceSummaries(
    codes: string[],
    fareAmounts: number[],
    fareQuoteTokens: string[],
    paymentMethod: PaymentMethod,
    signal?: AbortSignal,
  ): Promise<VoucherPriceSummaries> {
    const check = { codes, fareAmounts, fareQuoteTokens, paymentMethod };
    return askOnce('/vouchers/preview-multi', check, signal, (data) => {
      const { discounts, priceSummaries } = isRecord(data) ? data : {};
      // If one price is missing, a vehicle could be shown with the price of another one.
      if (!Array.isArray(priceSummaries) || priceSummaries.length !== fareAmounts.length)
        throw new Error(INCOMPLETE_TEXT);
      return {
        discounts: fareAmounts.map((_, index) => amountIn(Array.isArray(discounts) && discounts[index]) ?? 0),
        priceSummaries: priceSummaries.map((summary) => (isPriceSummary(summary) ? summary : null)),
      };
    });
  },
};

interface PriceCheck {
  code?: string;
  codes?: string[];
  fareAmount: number;
  paymentMethod: PaymentMethod;
  fareQuoteToken?: string;
}

const checkPrice = (check: PriceCheck, signal?: AbortSignal): Promise<VoucherPreview> =>
  askOnce('/vouchers/preview', check, signal, readPreview, ({ priceSummary }) => priceSummary !== null);

/** Recent answers: the list of codes asks for the discount of a choice, and the booking then asks the same. */
const answers = new Map<string, { answer: unknown; expiresAt: number }>();

export const forgetVoucherPreviews = (): void => answers.clear();
registerAccountCacheClearer(forgetVoucherPreviews);

async function askOnce<Answer>(
  path: string,
  check: object,
  signal: AbortSignal | undefined,
  read: (data: unknown) => Answer,
  isFinal: (answer: Answer) => boolean = () => true,
): Promise<Answer> {
  const question = path + JSON.stringify(check);
  for (const [asked, { expiresAt }] of answers) if (expiresAt <= steadyNow()) answers.delete(asked);
  const known = answers.get(question);
  if (known) return known.answer as Answer;

  const answer = read((await apiClient.post<unknown>(path, check, { signal, retryTransientRead: true })).data);
  if (isFinal(answer)) answers.set(question, { answer, expiresAt: steadyNow() + FRESH_MS });
  return answer;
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
  discountType: requiredText,
  discountValue: readNumber,
  maxDiscount: amountIn,
  minFareAmount: amountIn,
  allowedPaymentMethods: list(text),
  expiresAt: text, // not read as a time: if it is not valid, the rider is told
  maxUses: amountIn,
  usedCount: amountIn,
  source: text,
};

function readVoucher(value: unknown): Voucher | null {
  const voucher = isRecord(value) && readFields(value, VOUCHER);
  if (!voucher || voucher.code === '' || !Number.isFinite(voucher.discountValue)) return null;
  return ['PERCENT', 'FIXED'].includes(voucher.discountType) ? voucher : null; // a newer server may have other kinds
}

function readPreview(value: unknown): VoucherPreview {
  const { discountAmount, discountType, discountValue, items, priceSummary } = isRecord(value) ? value : {};
  const discountVnd = amountIn(discountAmount);
  // If this were read as "no discount", the rider's codes would be removed.
  if (discountVnd === null && !isPriceSummary(priceSummary)) throw new Error('The answer does not price the codes.');
  return {
    discountAmount: discountVnd ?? 0,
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
