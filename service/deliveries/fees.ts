// The fee of a delivery, and the driver's share of it.
import { fareFor } from '../rides/prices.ts';
import type { Trip } from '../rides/trips.ts';
import type { OrderBooking } from './order.ts';

/** Of the fare of a ride of the same length. Slow deliveries cost less. */
const PERCENT_OF_FARE = { INSTANT: 100, FOUR_HOUR: 80 };
const PLATFORM_FEE_PERCENT = 20;
const TAX_PERCENT = 1.5;
const ROUND_TO_VND = 1_000;

export function deliveryFee(serviceLevel: OrderBooking['serviceLevel'], trip: Trip) {
  const feeVnd = (fareFor('BIKE', trip).fareVnd * PERCENT_OF_FARE[serviceLevel]) / 100;
  return Math.round(feeVnd / ROUND_TO_VND) * ROUND_TO_VND;
}

/** How the fee is split between driver, platform and tax. */
export function sharesOf(feeVnd: number) {
  const platformFeeVnd = Math.round((feeVnd * PLATFORM_FEE_PERCENT) / 100);
  const taxVnd = Math.round((feeVnd * TAX_PERCENT) / 100);
  return { driverNetVnd: feeVnd - platformFeeVnd - taxVnd, platformFeeVnd, taxVnd };
}
