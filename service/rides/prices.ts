// Calculates every price: for estimates, voucher checks, bookings, changes and the final total.
import { z } from 'zod';
import type { PriceSummary } from '@/rides/record/priceSummary';
import { setting } from '../base/state.ts';
import { fareKeyOf, farePricing } from '../vehicles.ts';
import type { Trip } from './trips.ts';

const PROGRAM_RESERVE_PERCENT = 2;
const OPERATION_FEE_PERCENT = 18;
export const APP_FEES = {
  programReservePercent: PROGRAM_RESERVE_PERCENT,
  operationFeePercent: OPERATION_FEE_PERCENT,
};

/** The factor of peak hours. Tests use it to raise the price between an estimate and its booking. */
const surge = setting('surge', z.strictObject({ multiplier: z.number().min(1) }), { multiplier: 1 });

const roundFare = (vnd: number) => Math.round(vnd / farePricing.roundToVnd) * farePricing.roundToVnd;

/** What a vehicle costs for a trip, at list price. A booked ride keeps the surge of its booking. */
export function fareFor(vehicleType: string, { distanceKm, durationMin }: Trip, surgeMultiplier = surge.multiplier) {
  const { rates, baseFareKm } = farePricing;
  const key = fareKeyOf(vehicleType);
  const baseFare = rates.base[key] ?? 0;
  const distanceFare = Math.round(
    (rates.perKm[key] ?? 0) * Math.max(0, distanceKm - (rates.baseFareKm[key] ?? baseFareKm)),
  );
  const timeFare = (rates.timePerMinute[key] ?? 0) * durationMin;
  const fareBeforeSurge = baseFare + distanceFare + timeFare;
  const unroundedFareAmount = Math.round(fareBeforeSurge * surgeMultiplier);
  return {
    fareVnd: roundFare(unroundedFareAmount),
    surgeMultiplier,
    baseFare,
    distanceFare,
    timeFare,
    fareBeforeSurge,
    unroundedFareAmount,
  };
}

export interface Discount {
  discountType: 'PERCENT' | 'FIXED';
  discountValue: number;
  maxDiscount?: number;
}

/** What each discount takes off, in order. What is left to pay is rounded like a fare. */
export function discountsOn(fareVnd: number, discounts: Discount[]): number[] {
  let payable = fareVnd;
  return discounts.map(({ discountType, discountValue, maxDiscount = Number.POSITIVE_INFINITY }) => {
    const wanted = discountType === 'PERCENT' ? (payable * discountValue) / 100 : discountValue;
    const before = payable;
    payable = Math.min(before, roundFare(Math.max(0, before - Math.min(wanted, maxDiscount))));
    return before - payable;
  });
}

export interface FeeLine {
  id: string;
  label: string;
  amountVnd: number;
}

/** All that a ride's price depends on. */
export interface Charges {
  fareVnd: number;
  discounts: Discount[];
  dropoffChangeFeeVnd: number;
  /** Fees that the driver has paid on the way. */
  fees: FeeLine[];
  paymentMethod: string;
  /** The most that the reward wallet pays of it. */
  walletVnd: number;
}

export const newCharges = (fareVnd: number, paymentMethod = 'CASH', discounts: Discount[] = []): Charges => ({
  fareVnd,
  discounts,
  dropoffChangeFeeVnd: 0,
  fees: [],
  paymentMethod,
  walletVnd: 0,
});

export const totalOf = (charges: Charges) => priceSummaryOf(charges).customerPaysTotalVnd;

export function priceSummaryOf(charges: Charges): PriceSummary {
  const { fareVnd, discounts, dropoffChangeFeeVnd, fees, paymentMethod, walletVnd } = charges;
  const discountVnd = sum(discountsOn(fareVnd, discounts));
  const passThroughVnd = sum(fees.map((fee) => fee.amountVnd));
  const payableVnd = fareVnd - discountVnd;
  const totalVnd = payableVnd + dropoffChangeFeeVnd + passThroughVnd;
  const walletPaidVnd = paymentMethod === 'REFERRAL_WALLET' ? Math.min(totalVnd, walletVnd) : 0;

  // The operator pays for the discounts: the driver's share is calculated from the list price.
  const earnedVnd = fareVnd + dropoffChangeFeeVnd;
  const programReserveFeeVnd = Math.round((earnedVnd * PROGRAM_RESERVE_PERCENT) / 100);
  const operationFeeVnd = Math.round((earnedVnd * OPERATION_FEE_PERCENT) / 100);
  const deductionsVnd = programReserveFeeVnd + operationFeeVnd;
  return {
    version: 1,
    fareBeforeDiscountVnd: fareVnd,
    voucherBaseVnd: fareVnd,
    fareListVnd: fareVnd,
    fareAmountVnd: payableVnd,
    routeFareListVnd: fareVnd,
    routeFareAmountVnd: payableVnd,
    discountVnd,
    dropoffChangeFeeTotalVnd: dropoffChangeFeeVnd,
    passThroughTotalVnd: passThroughVnd,
    otherFeesVnd: 0,
    customerPaysTotalVnd: totalVnd,
    walletPaidVnd,
    cashDueVnd: totalVnd - walletPaidVnd,
    driverCancellationCompensationVnd: 0,
    programReserveFeeVnd,
    operationFeeVnd,
    totalFeePercent: PROGRAM_RESERVE_PERCENT + OPERATION_FEE_PERCENT,
    roundingAdjustmentVnd: 0,
    driverNetVnd: earnedVnd - deductionsVnd + passThroughVnd,
    driverTripTotalVnd: earnedVnd + passThroughVnd,
    driverDeductionsTotalVnd: deductionsVnd,
    driverSettlementRefundVnd: discountVnd,
    requiresCashConfirmation: paymentMethod !== 'BANK_TRANSFER' && totalVnd > walletPaidVnd,
    displayFees: fees.map((fee) => ({ ...fee, kind: 'PASS_THROUGH' })), // the same fees again, line by line
  };
}

const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
