import { captureApiAuthSession } from '@/core/api/apiToken';
import { isDeliveryResultUncertain } from './deliveryFailures';

/**
 * Sends a write that carries a key, once. When its outcome is unclear, the server is asked by the key what has become of it.
 * If that settles nothing, the write fails as it did, and the user can press again: the same key is carried out once.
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
