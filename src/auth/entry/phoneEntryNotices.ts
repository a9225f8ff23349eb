/*
 * Builds the alerts that `usePhoneEntry` shows when a number leads to no next screen. The caller
 * passes `isCurrent`, which goes along to the alert, so that a notice can be dropped when it is no
 * longer relevant.
 */
import { isAxiosError } from 'axios';
import type { ApiErrorBody } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { isAccountLockedError, showAccountLockedNotice } from '@/core/session/forcedSignOut';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { PUBLIC_WEB_LINKS } from '@/legal/publicLinks';
import { SHOW_RIDER_SOCIAL_LOGIN_BUTTONS } from '../rider/socialSettings';

// Alerts after the check of a phone number. Each promise resolves when its alert is closed, or no longer concerns the
// user.

export const showRegistrationConflict = (isCurrent: () => boolean) =>
  showQueuedAlert('Không thể đăng ký', 'Số điện thoại này không thể đăng ký. Vui lòng sử dụng số điện thoại khác.', {
    buttons: [{ text: 'Đóng' }],
    cancelable: false,
    isCurrent,
  });

export function showSocialSignInNotice(isCurrent: () => boolean): Promise<void> {
  const openSupport = () => {
    // Asked again at the press, since the situation may have changed while the alert was open.
    if (isCurrent()) void openPublicUrl(PUBLIC_WEB_LINKS.support, 'Chưa mở được hỗ trợ');
  };
  return showQueuedAlert(
    'Đăng nhập',
    SHOW_RIDER_SOCIAL_LOGIN_BUTTONS
      ? 'Tiếp tục bằng Google hoặc Facebook.'
      : 'Tài khoản này dùng Google hoặc Facebook. Liên hệ zuvo để được hỗ trợ đăng nhập.',
    {
      buttons: [
        { text: 'Đóng', style: 'cancel' },
        { text: 'Mở hỗ trợ', onPress: openSupport },
      ],
      isCurrent,
    },
  );
}

export function showPhoneCheckFailure(error: unknown, message: string, isCurrent: () => boolean): Promise<void> {
  // A locked account has its own notice; `message` is not used then.
  if (isAccountLockedError(error)) return showAccountLockedNotice(isCurrent);
  // Without a server response both fields are undefined, and the general title is used.
  const { status, data } = (isAxiosError<ApiErrorBody | undefined>(error) && error.response) || {};
  // Status 429 alone is not enough: a missing `lockedForSec` becomes NaN, which is not above 0.
  const isLocked = status === 429 && Number(data?.lockedForSec) > 0;
  const title = isLocked ? 'Tạm khóa đăng nhập' : 'Đăng nhập';
  return showQueuedAlert(title, message, { isCurrent });
}
