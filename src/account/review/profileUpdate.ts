import { isCancel } from 'axios';
import { extractApiError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { wasNeverSent } from '@/core/network/actionFailures';

/** Another phone, or an operator, has changed what the user is editing. */
export const REVIEW_MOVED_ON = 'Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.';

/** Nobody knows whether the server has carried out the write. */
export class ProfileUpdateUnconfirmedError extends Error {
  override name = 'ProfileUpdateUnconfirmedError';
  override message = 'Chưa xác nhận được kết quả cập nhật. Nội dung đang nhập vẫn được giữ lại. Vui lòng thử lại.';
}

/**
 * Sends a change of the profile. Without a clear answer (none at all, trouble of the server, an answer without its
 * record) `readReceipt` looks what the server has recorded; null: nothing. With `skipReconnectionWait` the write comes back
 * at once, else it first waits for the connection.
 */
export async function saveProfileUpdate<Result>(
  send: () => Promise<Result>,
  readReceipt: () => Promise<Result | null>,
  isCurrent: () => boolean,
): Promise<Result> {
  try {
    return await send();
  } catch (error) {
    if (isCancel(error) || wasNeverSent(error) || !isOutcomeUnknown(error) || !isCurrent()) throw error;
    const recorded = await readReceipt().catch(() => null);
    if (!isCurrent()) throw error;
    if (recorded === null) throw new ProfileUpdateUnconfirmedError();
    return recorded;
  }
}

/** The alert of a failed save. `title` is that of a refusal, `text` that of one without a reason. */
export const profileUpdateFailure = (error: unknown, title: string, text = 'Vui lòng thử lại.') =>
  error instanceof ProfileUpdateUnconfirmedError
    ? { title: 'Chưa xác nhận được cập nhật', message: error.message }
    : { title, message: extractApiError(error, text) };
