import { extractApiError, Unconfirmed } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';

/** Another phone, or an operator, has changed what the user is editing. */
export const REVIEW_CHANGED_ELSEWHERE = 'Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.';

export const PROFILE_UPDATE_UNCONFIRMED =
  'Chưa xác nhận được kết quả cập nhật. Nội dung đang nhập vẫn được giữ lại. Vui lòng thử lại.';

/**
 * Sends a change of the profile. If the outcome is unknown, `readReceipt` asks the server for what it has saved; null
 * means nothing. With `skipReconnectionWait` in the request of `send`, it asks right after a lost connection; without
 * it, only after a wait for the connection.
 */
export const saveProfileUpdate = <Result>(
  send: () => Promise<Result>,
  readReceipt: () => Promise<Result | null>,
  isCurrent: () => boolean,
): Promise<Result> =>
  sendConfirmed(send, { lookUp: readReceipt, unconfirmedText: PROFILE_UPDATE_UNCONFIRMED, isCurrent });

/** The alert after a failed save. `title` is used for a refusal, `text` for an error without a message of its own. */
export const profileUpdateFailure = (error: unknown, title: string, text = 'Vui lòng thử lại.') => ({
  title: error instanceof Unconfirmed ? 'Chưa xác nhận được cập nhật' : title,
  message: extractApiError(error, text),
});
