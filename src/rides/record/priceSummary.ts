import { isRecord } from '@/core/api/readFields';

/** The one source of every price that the apps show or send back. All amounts are whole dong. */
export interface PriceSummary {
  version: 1;
  /** After surge, before any discount. */
  fareBeforeDiscountVnd: number;
  /** What voucher discounts are computed on. */
  voucherBaseVnd: number;
  fareListVnd: number;
  /** After the discount. */
  fareAmountVnd: number;
  /** The same pair for the route alone. */
  routeFareListVnd: number;
  routeFareAmountVnd: number;
  discountVnd: number;
  /** All drop-off changes so far. */
  dropoffChangeFeeTotalVnd: number;
  /** What the driver paid on the way and entered. */
  passThroughTotalVnd: number;
  otherFeesVnd: number;
  /** What the rider pays in all. */
  customerPaysTotalVnd: number;
  /** The shares of a ride paid from the reward wallet. */
  walletPaidVnd: number;
  cashDueVnd: number;
  /** For an earlier ride that was cancelled on the driver. */
  driverCancellationCompensationVnd: number;
  programReserveFeeVnd: number;
  operationFeeVnd: number;
  totalFeePercent: number;
  /** May be negative, like the driver's net. */
  roundingAdjustmentVnd: number;
  /** What the driver receives; null while nobody can say. */
  driverNetVnd: number | null;
  driverTripTotalVnd?: number | null;
  driverDeductionsTotalVnd?: number | null;
  driverSettlementRefundVnd?: number | null;
  driverNetAfterAdjustmentsVnd?: number | null;
  referralReserveVnd?: number | null;
  /** The driver collects cash and has to confirm it. */
  requiresCashConfirmation: boolean;
  /** Fees that are shown under their own caption. */
  displayFees: DisplayFee[];
}

export interface DisplayFee {
  id: string;
  label: string;
  kind: string;
  amountVnd: number;
}

const AMOUNTS = [
  'fareBeforeDiscountVnd',
  'voucherBaseVnd',
  'fareListVnd',
  'fareAmountVnd',
  'routeFareListVnd',
  'routeFareAmountVnd',
  'discountVnd',
  'dropoffChangeFeeTotalVnd',
  'passThroughTotalVnd',
  'otherFeesVnd',
  'customerPaysTotalVnd',
  'walletPaidVnd',
  'cashDueVnd',
  'driverCancellationCompensationVnd',
  'programReserveFeeVnd',
  'operationFeeVnd',
  'totalFeePercent',
] as const satisfies (keyof PriceSummary)[];

/** Whether a summary may be used at all: one missing or mistyped amount spoils the whole. */
export function isPriceSummary(value: unknown): value is PriceSummary {
  if (!isRecord(value) || value.version !== 1) return false;
  const hasAmounts = AMOUNTS.every((field) => isAmount(value[field]));
  const hasDriverAmounts =
    (value.driverNetVnd === null || Number.isFinite(value.driverNetVnd)) &&
    [value.driverTripTotalVnd, value.driverNetAfterAdjustmentsVnd].every(
      (net) => net == null || Number.isFinite(net),
    ) &&
    [value.driverDeductionsTotalVnd, value.driverSettlementRefundVnd].every((sum) => sum == null || isAmount(sum));
  return (
    hasAmounts &&
    hasDriverAmounts &&
    Number.isFinite(value.roundingAdjustmentVnd) &&
    typeof value.requiresCashConfirmation === 'boolean' &&
    Array.isArray(value.displayFees) &&
    value.displayFees.every(isDisplayFee)
  );
}

/** An amount to show or add. Not a number, which the screens draw as "—", for anything else. */
export const readAmount = (value: unknown): number => (isAmount(value) ? value : Number.NaN);

/** A number that an old ride may carry as a text. Not a number for anything else. */
export function readNumber(value: unknown): number {
  if (typeof value === 'string' && value.trim()) return Number(value);
  return typeof value === 'number' ? value : Number.NaN;
}

const isAmount = (value: unknown): value is number => Number.isFinite(value) && (value as number) >= 0;

const isDisplayFee = (value: unknown) =>
  isRecord(value) &&
  [value.id, value.label, value.kind].every((text) => typeof text === 'string') &&
  isAmount(value.amountVnd);
