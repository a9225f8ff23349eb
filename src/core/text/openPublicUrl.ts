import { showAlert } from '@/platform/alert';
import { openUrl } from '@/platform/links';

let opening = false;

/** Opens an outside link, one at a time; a second press meanwhile does nothing. */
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
