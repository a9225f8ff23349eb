import { captureApiAuthSession } from '@/core/api/apiToken';
import { isDeliveryResultUncertain } from './deliveryFailures';

/**
 * Sends a write that carries a key, once. If its outcome is unknown, the result is looked up by the key. If that does
 * not help either, the original failure is thrown, and the user can press again: the server carries out each key only
 * once.
 */
export async function sendWithKey<Answer>(
  send: () => Promise<Answer>,
  findByKey: () => Promise<Answer | null>,
  isUnclear: (failure: unknown) => boolean = isDeliveryResultUncertain,
): Promise<Answer> {
  const isSameSession = captureApiAuthSession();
  try {
    return await send();
  } catch (failure) {
    if (!isUnclear(failure) || !isSameSession()) throw failure;
    const answer = await findByKey().catch(() => null);
    if (!answer || !isSameSession()) throw failure;
    return answer;
  }
}
