// Promotion codes of riders.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { type Account, findAccount, RIDER_PHONE } from './base/accounts.ts';
import { now, timeText } from './base/clock.ts';
import { vnd } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { keep } from './base/state.ts';
import { type Discount, discountsOn, newCharges, priceSummaryOf } from './rides/prices.ts';
import { checkQuote } from './rides/quotes.ts';

export interface Voucher extends Discount {
  id: string;
  code: string;
  minFareAmount: number;
  /** Empty: all. */
  allowedPaymentMethods: string[];
  expiresAt: string | null;
  maxUses: number;
  usedCount: number;
  source: string;
}

type VoucherFields = Partial<Voucher> & Discount & { code: string };

const DAY_MS = 86_400_000;

/** One of each kind that an app has to tell apart. */
const vouchersToStartWith = (): VoucherFields[] => [
  { code: 'CHAOZUVO', discountType: 'PERCENT', discountValue: 20, maxDiscount: 20_000 },
  { code: 'DIXA', discountType: 'FIXED', discountValue: 15_000, minFareAmount: 80_000, maxUses: 3 },
  { code: 'CHUYENKHOAN', discountType: 'FIXED', discountValue: 10_000, allowedPaymentMethods: ['BANK_TRANSFER'] },
  { code: 'DADUNG', discountType: 'FIXED', discountValue: 20_000, usedCount: 1 },
  { code: 'HETHAN', discountType: 'PERCENT', discountValue: 50, expiresAt: timeText(now() - DAY_MS) },
];

const NO_FARE_YET = 1; // sent as the fare while the rider has chosen no trip

const state = keep('vouchers', () => ({
  vouchers: new Map<string, Voucher[]>(), // by account
  /** Every rider may type these codes, but no list shows them. */
  publicVouchers: [aVoucher({ code: 'TANGBAN', discountType: 'FIXED', discountValue: 5_000, maxUses: 1_000_000 })],
}));

const paymentMethod = z.enum(['CASH', 'BANK_TRANSFER', 'REFERRAL_WALLET']);
const codes = z.array(z.string().min(1)).min(1);
const preview = z
  .strictObject({
    code: z.string().min(1).optional(),
    codes: codes.optional(),
    fareAmount: vnd.positive(),
    paymentMethod,
    fareQuoteToken: z.string().optional(),
  })
  .refine((body) => (body.code === undefined) !== (body.codes === undefined), 'Either code or codes.');
const previewMulti = z
  .strictObject({
    codes,
    fareAmounts: z.array(vnd.positive()).min(1),
    fareQuoteTokens: z.array(z.string()),
    paymentMethod,
  })
  .refine((body) => body.fareAmounts.length === body.fareQuoteTokens.length, 'One token for each fare.');

export const vouchers: Resource = {
  seed() {
    const rider = findAccount('rider', RIDER_PHONE);
    if (rider) for (const voucher of vouchersToStartWith()) giveVoucher(rider, voucher);
  },

  routes({ rider, local }) {
    rider.get('/vouchers/mine', {}, ({ account }) => {
      const own = vouchersOf(account);
      // Usable ones first, because the app tries the first one.
      return [...own.filter(isUsable), ...own.filter((voucher) => !isUsable(voucher))];
    });

    rider.post('/vouchers/preview', { body: preview }, ({ account, body, request }) => {
      const chosen = chooseVouchers(account, body.codes ?? [body.code ?? ''], body.paymentMethod, body.fareAmount);
      checkQuote(request, body.fareQuoteToken, body.fareAmount);
      const amounts = discountsOn(body.fareAmount, chosen);
      const [{ discountType, discountValue }] = chosen;
      return {
        discountAmount: amounts.reduce((sum, amount) => sum + amount, 0),
        discountType,
        discountValue,
        items: chosen.map((voucher, index) => ({
          code: voucher.code,
          discountType: voucher.discountType,
          discountValue: voucher.discountValue,
          discountAmount: amounts[index],
        })),
        priceSummary: priceSummaryOf(newCharges(body.fareAmount, body.paymentMethod, chosen)),
      };
    });

    rider.post('/vouchers/preview-multi', { body: previewMulti }, ({ account, body, request }) => {
      const chosen = chooseVouchers(account, body.codes, body.paymentMethod);
      const priceSummaries = body.fareAmounts.map((fareAmount, index) => {
        checkQuote(request, body.fareQuoteTokens[index], fareAmount);
        const isEnough = chosen.every(({ minFareAmount }) => fareAmount >= minFareAmount);
        return priceSummaryOf(newCharges(fareAmount, body.paymentMethod, isEnough ? chosen : []));
      });
      return { discounts: priceSummaries.map((summary) => summary.discountVnd), priceSummaries };
    });

    local.post(
      '/__local/vouchers/:phone/play',
      {
        body: z.strictObject({
          as: z.literal('operator'),
          step: z.literal('give'),
          code: z.string().min(1),
          discountType: z.enum(['PERCENT', 'FIXED']),
          discountValue: z.number().positive(),
          maxDiscount: vnd.positive().optional(),
          minFareAmount: vnd.nonnegative().optional(),
          allowedPaymentMethods: z.array(paymentMethod).optional(),
          expiresAt: z.iso.datetime().optional(),
          maxUses: z.number().int().positive().optional(),
        }),
      },
      ({ params, body: { as: _as, step: _step, ...voucher } }) => {
        const account = findAccount('rider', params.phone) ?? refuse(404, `There is no rider ${params.phone}.`);
        return giveVoucher(account, voucher);
      },
    );
  },
};

/** The vouchers of these codes, if they may be used together on this booking. */
export function chooseVouchers(account: Account, codes: string[], paymentMethod: string, fareVnd = NO_FARE_YET) {
  const chosen = codes.map((code) => {
    const isAsked = (known: Voucher) => known.code === code.trim().toUpperCase();
    const voucher = vouchersOf(account).find(isAsked) ?? state.publicVouchers.find(isAsked);
    if (!voucher) refuse(400, `Không tìm thấy mã ${code}.`);
    checkUsable(voucher, paymentMethod, fareVnd);
    return voucher;
  });
  if (new Set(chosen).size < chosen.length) refuse(400, 'Mỗi mã chỉ dùng một lần cho một chuyến.');
  if (chosen.length > 1 && chosen.some((voucher) => voucher.discountType === 'PERCENT')) {
    refuse(400, 'Mã giảm theo phần trăm không dùng chung với mã khác.');
  }
  return chosen;
}

function checkUsable(voucher: Voucher, paymentMethod: string, fareVnd: number) {
  const { code, minFareAmount, allowedPaymentMethods } = voucher;
  if (!isUsable(voucher)) refuse(400, `Mã ${code} đã hết hạn hoặc đã dùng hết.`);
  const takesMethod = allowedPaymentMethods.length === 0 || allowedPaymentMethods.includes(paymentMethod);
  if (paymentMethod === 'REFERRAL_WALLET' || !takesMethod) {
    refuse(400, `Mã ${code} không áp dụng cho cách thanh toán này.`);
  }
  if (fareVnd !== NO_FARE_YET && fareVnd < minFareAmount) {
    refuse(400, `Mã ${code} áp dụng cho chuyến từ ${minFareAmount.toLocaleString('vi-VN')} đ.`);
  }
}

export function redeemVouchers(vouchers: Voucher[]) {
  for (const voucher of vouchers) voucher.usedCount += 1;
}

/** Makes the vouchers of a cancelled ride usable again. */
export function returnVouchers(vouchers: Voucher[]) {
  for (const voucher of vouchers) voucher.usedCount -= 1;
}

function giveVoucher(account: Account, fields: VoucherFields): Voucher {
  const voucher = aVoucher(fields);
  state.vouchers.set(account.id, [...vouchersOf(account), voucher]);
  return voucher;
}

function aVoucher(fields: VoucherFields): Voucher {
  return {
    id: randomUUID(),
    minFareAmount: 0,
    allowedPaymentMethods: [],
    expiresAt: timeText(now() + 30 * DAY_MS),
    maxUses: 1,
    usedCount: 0,
    source: 'PROMOTION',
    ...fields,
  };
}

const vouchersOf = (account: Account) => state.vouchers.get(account.id) ?? [];

const isUsable = ({ usedCount, maxUses, expiresAt }: Voucher) =>
  usedCount < maxUses && (expiresAt === null || Date.parse(expiresAt) > now());
