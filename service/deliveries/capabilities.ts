// What can be booked at the moment: levels, weights, cash on delivery.
import { z } from 'zod';
import type { Account } from '../base/accounts.ts';
import { vnd } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import { setting } from '../base/state.ts';
import type { OrderBooking } from './order.ts';
import { mayUseCod } from './rights.ts';

export const serviceLevel = z.enum(['INSTANT', 'FOUR_HOUR']);
const heaviest = z.number().positive().nullable();

/**
 * A null `maxWeightKg` on a level defers to the overall one, and null in both means no limit. A
 * null `cod` turns cash on delivery off for everybody.
 */
const capabilities = setting(
  'deliveryCapabilities',
  z.strictObject({
    ready: z.boolean(),
    available: z.boolean(),
    maxWeightKg: heaviest,
    supportReady: z.boolean().optional(),
    levels: z.array(
      z.strictObject({ serviceLevel, available: z.boolean(), maxWeightKg: heaviest, batchAvailable: z.boolean() }),
    ),
    cod: z
      .strictObject({ ready: z.boolean(), instant: z.boolean(), fourHour: z.boolean(), maxPerOrderVnd: vnd.positive() })
      .nullable(),
  }),
  {
    ready: true,
    available: true,
    maxWeightKg: 30,
    supportReady: true,
    levels: [
      { serviceLevel: 'INSTANT', available: true, maxWeightKg: 30, batchAvailable: false },
      { serviceLevel: 'FOUR_HOUR', available: true, maxWeightKg: 20, batchAvailable: true },
    ],
    cod: { ready: true, instant: true, fourHour: true, maxPerOrderVnd: 3_000_000 },
  },
);

/**
 * Adds `riderEligible` from the same `mayUseCod` that the booking check asks, so the app and the
 * check agree. The `&&` keeps a null `cod` null.
 */
export const capabilitiesFor = (account: Account) => ({
  ...capabilities,
  cod: capabilities.cod && { ...capabilities.cod, riderEligible: mayUseCod(account) },
});

type Wanted = Pick<OrderBooking, 'serviceLevel' | 'weightKg' | 'allowBatch'> & { codAmountVnd: number | null };

/** Refuses a booking whose level, weight or cash on delivery is not offered at the moment. */
export function checkCanBeBooked(rider: Account, { serviceLevel, weightKg, allowBatch, codAmountVnd }: Wanted) {
  const { ready, available, levels, cod } = capabilities;
  // An unknown level gives undefined, which the next line refuses like a paused one. `refuse` does
  // not return, so `level` is defined from there on.
  const level = levels.find((one) => one.serviceLevel === serviceLevel);
  if (!ready || !available || !level?.available) refuse(422, 'Mức giao hàng này đang tạm ngưng nhận đơn.');
  // The level's own limit wins over the overall one: with the defaults, FOUR_HOUR takes 20 kg but
  // refuses 20.5 kg, although 30 kg is allowed overall. The limit itself is still accepted.
  const maxWeightKg = level.maxWeightKg ?? capabilities.maxWeightKg;
  if (maxWeightKg !== null && weightKg > maxWeightKg) refuse(422, `Kiện hàng nặng tối đa ${maxWeightKg} kg.`);
  if (allowBatch && !level.batchAvailable) refuse(422, 'Mức giao hàng này đang tạm ngưng ghép đơn.');

  if (codAmountVnd === null) return;
  // The schema knows just two levels, so the second branch is FOUR_HOUR. If `cod` is null or not
  // ready, the result is falsy and the next line refuses.
  const isOffered = cod?.ready && (serviceLevel === 'INSTANT' ? cod.instant : cod.fourHour);
  if (!isOffered || !mayUseCod(rider)) refuse(422, 'Bạn chưa dùng được thu hộ tiền hàng cho đơn này.');
  // The maximum itself passes: by default 3,000,000 is accepted and 3,000,001 refused.
  if (codAmountVnd > cod.maxPerOrderVnd) {
    refuse(422, `Tiền hàng thu hộ tối đa ${cod.maxPerOrderVnd.toLocaleString('vi-VN')}đ mỗi đơn.`);
  }
}
