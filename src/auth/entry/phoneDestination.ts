import { isCancel } from 'axios';
import { extractApiError, isApiConnectionError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import {
  ACTION_CONNECTION_MESSAGE,
  ACTION_TIMEOUT_MESSAGE,
  actionConnectionMessage,
} from '@/core/network/actionFailures';
import type { PhoneCheckResult } from '@/core/signIn/authService';
import { resolveRegistrationResumeDestination } from '@/core/signIn/signInTexts';

/** The next step after a phone number was checked. */
export type PhoneDestination =
  | 'session'
  | 'registrationConflict'
  | 'social'
  | 'pin'
  | 'resumePasswordReset'
  | 'setPin'
  | 'driverOtp'
  | 'riderRegistration'
  | 'registration';

interface EntryContext {
  /** The number is entered to register it, not to sign in. */
  registrationOnly: boolean;
  /** This phone remembers an unfinished PIN reset of the number. */
  hasPendingReset: boolean;
  /** This phone remembers a registration code that was sent to the number. */
  hasPendingRegistration: boolean;
}

/**
 * The first rule that fits decides. Null if the number has no account and this phone remembers no registration code.
 */
export function phoneDestination(check: PhoneCheckResult, entry: EntryContext): PhoneDestination | null {
  if (entry.registrationOnly) return check.exists ? 'registrationConflict' : 'registration';
  if (check.socialLoginOnly) return 'social';
  if (check.exists) {
    if (check.hasPassword === false) return 'setPin';
    if (entry.hasPendingReset) return 'resumePasswordReset';
    return check.requiresLoginOtp ? 'setPin' : 'pin';
  }
  return entry.hasPendingRegistration ? 'registration' : null;
}

/** The next step for a number without an account: an application that was begun, or a new one. */
export function newAccountDestination(role: UserRole, check: PhoneCheckResult): PhoneDestination {
  const resumed = resolveRegistrationResumeDestination(role, check);
  if (resumed === 'riderRegistration') return 'riderRegistration';
  return resumed === 'driverRegistrationOtp' ? 'driverOtp' : 'registration';
}

/** The navigation state with the sign-up code above the phone entry, so that the user can go back there. */
export function registrationOtpNavigationState(role: UserRole, phone: string) {
  const name = role === 'driver' ? ('DriverRegisterOtp' as const) : ('RiderRegisterOtp' as const);
  return {
    index: 1,
    routes: [
      { name: 'Login' as const, params: { phone } },
      { name, params: { phone } },
    ],
  };
}

/** The text after a failed check. `reason` is that of `accessError`. */
export function phoneCheckErrorMessage(error: unknown, reason?: string, resumedDriverRegistration = false): string {
  if (isCancel(error)) return 'Yêu cầu kiểm tra số điện thoại bị gián đoạn. Vui lòng thử lại.';
  if (reason === 'timeout') return actionConnectionMessage(error, true) ?? ACTION_TIMEOUT_MESSAGE;
  if (CONNECTION_REASONS.includes(reason ?? '') || isApiConnectionError(error)) {
    return actionConnectionMessage(error, true) ?? ACTION_CONNECTION_MESSAGE;
  }
  return extractApiError(
    error,
    resumedDriverRegistration
      ? 'Chưa tiếp tục được bản đăng ký tài xế trên thiết bị. Vui lòng thử lại.'
      : 'Chưa kiểm tra được số điện thoại. Vui lòng thử lại.',
  );
}

const CONNECTION_REASONS = ['offline', 'tls', 'ats', 'dns', 'connection', 'network_unknown'];
