import { showQueuedAlert } from '@/core/popups/queuedAlert';
import type { RequestScope } from '@/core/screen/useFocusedRequestScope';
import { useAuthStore } from '@/core/session/authStore';

/**
 * Sends what the user wrote to the support team. When it fails after they have left the page, an alert says so: they rely on
 * an answer. `what` names it.
 */
export async function tellWhoLeft<Result>(
  isOnPage: RequestScope,
  what: string,
  send: () => Promise<Result>,
): Promise<Result> {
  const { token } = useAuthStore.getState();
  const isCurrent = () => useAuthStore.getState().token === token;
  try {
    return await send();
  } catch (error) {
    const text = `Chưa xác nhận được ${what} đã tới nơi. Nội dung vẫn được giữ, bạn hãy mở lại để kiểm tra và gửi tiếp.`;
    if (!isOnPage() && isCurrent()) void showQueuedAlert('Chưa gửi được', text, { isCurrent });
    throw error;
  }
}
