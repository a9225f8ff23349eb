import { isCancel } from 'axios';
import { answerStatus, extractServerText } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { isDeliveryTestApp } from '@/core/config/appVariant';
import { deliveryCode } from '../model/deliveryStops';

/** The app itself has stopped a step, or found out how it went. The text is for the user. */
export class DeliveryRefusal extends Error {}

/** Parcels exist in test builds only; anywhere else nothing is sent. */
export function requireDeliveryTestApp(text: string): void {
  if (!isDeliveryTestApp()) throw new DeliveryRefusal(text);
}

/** Whether a failed write may have been carried out all the same. */
export function isDeliveryResultUncertain(error: unknown): boolean {
  if (error instanceof DeliveryRefusal || isCancel(error)) return false;
  const status = answerStatus(error);
  return status === undefined || status === 408 || status >= 500;
}

/**
 * What the user reads of a failed write: the reason that the server gives, else the fallback, also when no answer came.
 * Null only for a cancelled one.
 */
export function deliveryFailureText(error: unknown, fallback: string): string | null {
  if (isCancel(error)) return null;
  if (error instanceof DeliveryRefusal) return error.message;
  return extractServerText(error) ?? fallback;
}

/** The same for whoever has left the order's page by then. Empty without a text. */
export const textAboutOrder = (orderId: string, text: string | null): string =>
  text ? `Đơn ${deliveryCode(orderId)}: ${text}` : '';

/**
 * Sends a write once. When its outcome is unclear, `readBack` asks what became of it; if that settles nothing, the write
 * fails as it did.
 */
export async function settleWrite<Answer>(
  send: () => Promise<Answer>,
  readBack: () => Promise<Answer | null>,
  isUnclear: (error: unknown) => boolean = isDeliveryResultUncertain,
): Promise<Answer> {
  const isSameSession = captureApiAuthSession();
  try {
    return await send();
  } catch (failure) {
    if (!isUnclear(failure) || !isSameSession()) throw failure;
    const answer = await readBack().catch(() => null);
    if (!answer || !isSameSession()) throw failure;
    return answer;
  }
}
