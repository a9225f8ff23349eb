import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { RequestScope } from '@/core/screen/useFocusedRequestScope';

/**
 * Sends what the user wrote to the support team. If that fails after they have left the page, an alert tells them,
 * because they rely on an answer. `what` names the text in the alert.
 */
export async function alertAfterLeaving<Result>(
  isOnPage: RequestScope,
  what: string,
  send: () => Promise<Result>,
): Promise<Result> {
  const isCurrent = captureApiAuthSession();
  try {
    return await send();
  } catch (error) {
    if (!isOnPage() && isCurrent()) void showQueuedAlert('Chưa gửi được', notArrivedText(what), { isCurrent });
    throw error;
  }
}

const notArrivedText = (what: string): string =>
  `Chưa xác nhận được ${what} đã tới nơi. Nội dung vẫn được giữ, bạn hãy mở lại để kiểm tra và gửi tiếp.`;
