import { isCancel } from 'axios';
import { extractServerText, Unconfirmed, wasRefused } from '@/core/api/apiErrors';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { deliveryCode } from '../model/deliveryStops';

/**
 * An error whose message is shown to the user as it is: the app itself has refused a step, or found out how it ended.
 */
export class DeliveryRefusal extends Error {}

/** Only test builds have parcels. All other builds send nothing. */
export function requireDeliveryTestApp(text: string): void {
  if (!isDeliveryTestApp()) throw new DeliveryRefusal(text);
}

/**
 * Whether a failed write may have been carried out nevertheless. This includes a write that never left the phone,
 * because an earlier try with the same key may have arrived.
 */
export const isDeliveryResultUncertain = (error: unknown): boolean =>
  !(error instanceof DeliveryRefusal || isCancel(error) || wasRefused(error));

/**
 * The text for the user after a failed write: the reason that the server gives, or `fallback` if there is none. Null
 * only if the write was cancelled.
 */
export function deliveryFailureText(error: unknown, fallback: string): string | null {
  if (isCancel(error)) return null;
  if (error instanceof DeliveryRefusal || error instanceof Unconfirmed) return error.message;
  return extractServerText(error) ?? fallback;
}

/** The text after the code of the order, for a user who has left the order's page. Empty without a text. */
export const textAboutOrder = (orderId: string, text: string | null): string =>
  text ? `Đơn ${deliveryCode(orderId)}: ${text}` : '';
