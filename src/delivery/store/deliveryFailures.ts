import { isCancel } from 'axios';
import { extractServerText, Unconfirmed, wasRefused } from '@/core/api/apiErrors';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { deliveryCode } from '../model/deliveryStops';

/** The app itself has stopped a step, or found out how it went. The text is for the user. */
export class DeliveryRefusal extends Error {}

/** Parcels exist in test builds only; anywhere else nothing is sent. */
export function requireDeliveryTestApp(text: string): void {
  if (!isDeliveryTestApp()) throw new DeliveryRefusal(text);
}

/**
 * Whether a failed write may have been carried out all the same. That is also said of one that never left the phone: an
 * earlier try with the same key may have arrived.
 */
export const isDeliveryResultUncertain = (error: unknown): boolean =>
  !(error instanceof DeliveryRefusal || isCancel(error) || wasRefused(error));

/**
 * What the user reads of a failed write: the reason that the server gives, else the fallback, also when no answer came.
 * Null only for a cancelled one.
 */
export function deliveryFailureText(error: unknown, fallback: string): string | null {
  if (isCancel(error)) return null;
  if (error instanceof DeliveryRefusal || error instanceof Unconfirmed) return error.message;
  return extractServerText(error) ?? fallback;
}

/** The same for whoever has left the order's page by then. Empty without a text. */
export const textAboutOrder = (orderId: string, text: string | null): string =>
  text ? `Đơn ${deliveryCode(orderId)}: ${text}` : '';
