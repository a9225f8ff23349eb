import { showAlert } from '@/platform/alert';
import { openUrl } from '@/platform/links';

let opening = false;

/** Opens a link outside the app. Another press does nothing until the link has opened. */
export async function openPublicUrl(url: string, title = 'Chưa mở được liên kết'): Promise<void> {
  if (opening) return;
  opening = true;
  try {
    await openUrl(url);
  } catch {
    showAlert(title, 'Chưa mở được liên kết. Vui lòng thử lại hoặc mở bằng trình duyệt.');
  } finally {
    opening = false;
  }
}
