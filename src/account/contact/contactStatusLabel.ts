import type { ProfileVerificationStatus } from '@/ui/account/profileStatus';
import type { ContactKind } from './contactVerificationService';

const LABELS: Partial<Record<ProfileVerificationStatus, string>> = {
  missing: 'Cần bổ sung',
  changed: 'Chưa xác minh',
  rejected: 'Bị từ chối',
};

/** What a row says beside a phone number or e-mail address of the account. */
export function contactStatusLabel(kind: ContactKind, status: ProfileVerificationStatus | undefined) {
  if (status === 'submitted') return kind === 'phone' ? 'Đang xác minh' : 'Đang chờ duyệt';
  return status && LABELS[status];
}
