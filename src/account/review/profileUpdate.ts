import { extractApiError, Unconfirmed } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';

/** Another phone, or an operator, has changed what the user is editing. */
export const REVIEW_MOVED_ON = 'Mục hồ sơ vừa thay đổi hoặc đang chờ xử lý.';

export const PROFILE_UPDATE_UNCONFIRMED =
  'Chưa xác nhận được kết quả cập nhật. Nội dung đang nhập vẫn được giữ lại. Vui lòng thử lại.';

/**
 * Sends a change of the profile. Without a clear answer `readReceipt` looks what the server has recorded; null: nothing. With
 * `skipReconnectionWait` the write comes back at once, else it first waits for the connection.
 */
export const saveProfileUpdate = <Result>(
  send: () => Promise<Result>,
  readReceipt: () => Promise<Result | null>,
  isCurrent: () => boolean,
): Promise<Result> =>
  sendConfirmed(send, { lookUp: readReceipt, unconfirmedText: PROFILE_UPDATE_UNCONFIRMED, isCurrent });

/** The alert of a failed save. `title` is that of a refusal, `text` that of one without a reason. */
export const profileUpdateFailure = (error: unknown, title: string, text = 'Vui lòng thử lại.') => ({
  title: error instanceof Unconfirmed ? 'Chưa xác nhận được cập nhật' : title,
  message: extractApiError(error, text),
});
