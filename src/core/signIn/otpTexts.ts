import { isAxiosError } from 'axios';

export const OTP_INVALID_MESSAGE = 'Mã xác minh sai hoặc đã hết hạn.';
export const OTP_RESET_LABEL = 'Gửi lại mã xác minh';
export const OTP_SMS_INSTRUCTION = 'Vui lòng kiểm tra hộp thư sms số điện thoại';
export const OTP_EMAIL_INSTRUCTION = 'Vui lòng kiểm tra mã xác minh qua email';
export const OTP_STAFF_INSTRUCTION = 'Mã do Zuvo cấp. Nhập mã khi nhận được.';
export const OTP_PHONE_CHANGE_INSTRUCTION = 'Vui lòng nhập mã xác minh';

const INVALID_CODES: unknown[] = [
  'OTP_INVALID_OR_EXPIRED',
  'REGISTRATION_PHONE_OTP_INVALID',
  'REGISTRATION_PHONE_VERIFICATION_REQUIRED',
  'PASSWORD_RESET_OTP_INVALID',
  'EMAIL_VERIFICATION_INVALID',
  'DRIVER_PHONE_OTP_INVALID',
  'RIDER_PHONE_OTP_INVALID',
];

/** The failure for a code that has expired: it need not be sent. */
export const expiredOtpError = (message = OTP_INVALID_MESSAGE) =>
  Object.assign(new Error(message), { code: 'OTP_INVALID_OR_EXPIRED' });

/** Whether a failure means a wrong or expired code. A rate limit never does, whatever its error code is. */
export function isInvalidOtpError(error: unknown): boolean {
  const response = isAxiosError(error) ? error.response : undefined;
  if (response?.status === 429) return false;
  return INVALID_CODES.includes(response?.data?.code ?? (error as { code?: unknown } | null)?.code);
}

/**
 * The text of the button that requests another code. It shows the first of these that applies: how long the server
 * accepts no code, how long the present code is valid, how long to wait for another code, or the offer to send one.
 */
export function otpResetLabel(validSeconds = 0, waitSeconds = 0, lockSeconds = 0): string {
  if (lockSeconds > 0) return `Thử lại sau ${minutesAndSeconds(lockSeconds)}`;
  const valid = wholeSeconds(validSeconds);
  if (valid > 0) return `Mã hết hạn sau ${minutesAndSeconds(valid)}`;
  const wait = wholeSeconds(waitSeconds);
  return wait > 0 ? `${OTP_RESET_LABEL} (${minutesAndSeconds(wait)})` : OTP_RESET_LABEL;
}

const wholeSeconds = (seconds: number) => (Number.isFinite(seconds) ? Math.max(0, Math.ceil(seconds)) : 0);

export const minutesAndSeconds = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
