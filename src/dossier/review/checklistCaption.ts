import type { ProfileReviewState } from '@/ui/account/profileStatus';
import type { DriverRegistrationChecklistItem } from '../rules/registrationChecklist';

/** What the driver has to do in a section, and the mark for it. */
export function checklistCaption(item: DriverRegistrationChecklistItem): [caption: string, state: ProfileReviewState] {
  if (item.tone === 'optional') return ['Tùy chọn', 'missing'];
  if (item.phoneVerification && !item.missing) return ['Xác minh số điện thoại', 'missing'];
  if (item.tone === 'missing') return ['Cần bổ sung', 'missing'];
  if (item.tone === 'rejected') return ['Cần sửa', 'rejected'];
  return item.tone === 'pending' ? ['Chờ duyệt', 'pending'] : [item.label, 'verified'];
}
