import type { IconName } from '../controls/AppIcon';
import { COLORS } from '../theme/tokens';

/** How far an operator's review of a profile item has come, as it is drawn. */
export type ProfileReviewState = 'missing' | 'pending' | 'verified' | 'rejected' | 'changed';

export const PROFILE_REVIEW_STATE: Record<ProfileReviewState, { color: string; icon: IconName; label: string }> = {
  missing: { color: COLORS.muted, icon: 'information-circle-outline', label: 'Chưa bổ sung' },
  pending: { color: COLORS.warning, icon: 'warning-outline', label: 'Chờ duyệt' },
  verified: { color: COLORS.success, icon: 'checkmark-circle', label: 'Đã xác minh' },
  rejected: { color: COLORS.danger, icon: 'alert-circle', label: 'Bị từ chối' },
  changed: { color: COLORS.warning, icon: 'warning-outline', label: 'Đã chỉnh sửa' },
};

/** The review status of one profile field. */
export type ProfileVerificationStatus =
  'verified' | 'missing' | 'expired' | 'needsSupplement' | 'rejected' | 'submitted' | 'changed';

/** The caption of each status, and the review state that a row draws for it. */
export const PROFILE_VERIFICATION: Record<ProfileVerificationStatus, { caption: string; state: ProfileReviewState }> = {
  verified: { caption: 'Đã xác minh', state: 'verified' },
  missing: { caption: 'Chưa xác minh hoặc còn thiếu', state: 'missing' },
  expired: { caption: 'Giấy tờ đã hết hạn', state: 'rejected' },
  needsSupplement: { caption: 'Giấy tờ cần bổ sung', state: 'rejected' },
  rejected: { caption: 'Giấy tờ chưa hợp lệ', state: 'rejected' },
  submitted: { caption: 'Đang chờ duyệt', state: 'pending' },
  changed: { caption: 'Đã chỉnh sửa', state: 'changed' },
};

/** Read aloud for a menu entry that holds a required item waiting for review or refused. */
export const REQUIRED_REVIEW_WARNING_LABEL = 'Có mục bắt buộc đang chờ duyệt hoặc bị từ chối';

/** Read aloud for the driver's registration, where a required item may also be missing. */
export const DRIVER_REGISTRATION_WARNING_LABEL = 'Có mục bắt buộc cần bổ sung, đang chờ duyệt hoặc bị từ chối';
