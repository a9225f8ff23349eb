import { extractApiErrorCode } from '../api/apiErrors';
import type { UserRole } from '../config/appVariant';
import type { PhoneCheckResult } from './authService';

export const INVALID_LOGIN_MESSAGE = 'Sai số điện thoại hoặc mã PIN.';

const UNFINISHED_APPLICATION = ['PENDING_REVIEW', 'AWAITING_OTP', 'EXPIRED'];

/** The text for a refused sign-in. It must not tell whether a number has an account or an application. */
export function normalizeLoginErrorMessage(message: string, status?: number, applicationStatus?: unknown): string {
  const hidesAccount = status === 403 && UNFINISHED_APPLICATION.includes(String(applicationStatus));
  return status === 400 || status === 401 || hidesAccount ? INVALID_LOGIN_MESSAGE : message;
}

/** Why a number cannot be registered; null when it can. */
export function registrationPhoneConflict(role: UserRole, phoneCheck: PhoneCheckResult): string | null {
  if (phoneCheck.exists) {
    return role === 'driver'
      ? 'Số này đã có tài khoản tài xế. Hãy đăng nhập.'
      : 'Số này đã có tài khoản khách. Hãy đăng nhập.';
  }
  switch (phoneCheck.applicationStatus) {
    case 'PENDING_REVIEW':
      return 'Hồ sơ đang chờ admin duyệt.';
    case 'AWAITING_OTP':
      return 'Hồ sơ đã được duyệt — hãy nhập OTP đăng ký.';
    case 'COMPLETED':
      return 'Hồ sơ đã hoàn tất. Hãy đăng nhập.';
    default:
      return null;
  }
}

/** The next step for a user who has begun a registration earlier. */
export function resolveRegistrationResumeDestination(
  role: UserRole,
  phoneCheck: PhoneCheckResult,
): 'pin' | 'riderRegistration' | 'driverRegistrationOtp' | 'unregistered' {
  const { exists, applicationStatus, registrationOtpExpired } = phoneCheck;
  if (exists) return 'pin';
  const isOpen = applicationStatus === 'PENDING_REVIEW' || applicationStatus === 'AWAITING_OTP';
  if (role === 'rider') return isOpen ? 'riderRegistration' : 'unregistered';
  return isOpen || registrationOtpExpired === true ? 'driverRegistrationOtp' : 'unregistered';
}

/** Whether the server no longer accepts a driver registration that was kept on the phone. */
export function isStaleRegistrationAttempt(error: unknown): boolean {
  const code = extractApiErrorCode(error);
  return code === 'DRIVER_ONBOARDING_CHANGED' || code === 'REGISTRATION_PHONE_VERIFICATION_REQUIRED';
}
