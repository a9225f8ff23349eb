import { showAlert } from '@/platform/alert';
import { openUrl } from '@/platform/links';

/** Whether the phone can dial the number: the rider has typed the contacts of a parcel by hand. */
export const canCall = (phone: string): boolean => /^\+?\d{9,12}$/.test(phone);

/** Opens the phone's dialer, or says that there is none. */
export async function callContact(phone: string): Promise<void> {
  if (!canCall(phone)) return;
  await openUrl(`tel:${phone}`).catch(() => showAlert('Không mở được cuộc gọi.'));
}
