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
  /** `fareListVnd` and `fareAmountVnd` for the route alone. */
  routeFareListVnd: number;
  routeFareAmountVnd: number;
  discountVnd: number;
  /** The fees for all drop-off changes so far. */
  dropoffChangeFeeTotalVnd: number;
  /** Fees that the driver paid on the way and entered. */
  passThroughTotalVnd: number;
  otherFeesVnd: number;
  /** What the rider pays in all. */
  customerPaysTotalVnd: number;
  /** What the reward wallet pays, and what is left to pay in cash. */
  walletPaidVnd: number;
  cashDueVnd: number;
  /** Compensates the driver for an earlier ride that was cancelled. */
  driverCancellationCompensationVnd: number;
  programReserveFeeVnd: number;
  operationFeeVnd: number;
  totalFeePercent: number;
  /** May be negative, like the driver's net. */
  roundingAdjustmentVnd: number;
  /** What the driver receives; null while it is not known. */
  driverNetVnd: number | null;
  driverTripTotalVnd?: number | null;
  driverDeductionsTotalVnd?: number | null;
  driverSettlementRefundVnd?: number | null;
  driverNetAfterAdjustmentsVnd?: number | null;
  referralReserveVnd?: number | null;
  /** The driver collects cash and has to confirm it. */
  requiresCashConfirmation: boolean;
  /** Fees that are shown in a line of their own. */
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

/** Whether the summary can be used. One missing or mistyped amount makes all of it unusable. */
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

/** The amount, or NaN if it cannot be used. Screens draw NaN as "—". */
export const readAmount = (value: unknown): number => (isAmount(value) ? value : Number.NaN);

/** Also reads texts, because old rides carry some numbers as texts. NaN for anything else. */
export function readNumber(value: unknown): number {
  if (typeof value === 'string' && value.trim()) return Number(value);
  return typeof value === 'number' ? value : Number.NaN;
}

const isAmount = (value: unknown): value is number => Number.isFinite(value) && (value as number) >= 0;

const isDisplayFee = (value: unknown) =>
  isRecord(value) &&
  [value.id, value.label, value.kind].every((text) => typeof text === 'string') &&
  isAmount(value.amountVnd);
