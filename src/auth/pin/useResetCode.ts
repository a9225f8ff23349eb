import { useEffect, useState } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { authService } from '@/core/signIn/authService';
import {
  currentPendingPasswordReset,
  passwordResetAvailability,
  rememberPasswordReset,
} from '@/core/signIn/pendingPasswordReset';
import { useOtpAvailability } from '../code/useOtpAvailability';
import type { CodeSource } from './codeSource';

/**
 * The code that allows a new PIN. The phone remembers that one was requested and how long it is valid, so that the user
 * can leave the app to look for it. `enabled`: the code is being entered.
 */
export function useResetCode(
  navigation: { isFocused(): boolean },
  role: UserRole,
  phone: string,
  enabled: boolean,
): CodeSource & { status: ReturnType<typeof useOtpAvailability>['status'] } {
  const [remembered] = useState(() => {
    const reset = currentPendingPasswordReset(role, phone);
    return reset ? passwordResetAvailability(reset) : undefined;
  });
  const code = useOtpAvailability(phone, role, 'reset', navigation, enabled, remembered);
  const { availability, status } = code;

  useEffect(() => {
    if (availability && currentPendingPasswordReset(role, phone)) rememberPasswordReset(role, phone, availability);
  }, [availability, role, phone]);

  return {
    status,
    isReady: status !== 'EXPIRED' && status !== 'UNAVAILABLE',
    remainingSeconds: code.remainingSeconds,

    async request(signal) {
      rememberPasswordReset(role, phone);
      const answer = await useAuthStore.getState().requestOtp(phone, 'reset', role, signal);
      const { error, clearError } = useAuthStore.getState();
      if (signal.aborted) return null;
      if (!answer?.sent || error) {
        clearError();
        void code.refresh(); // only the answer may have been lost, and the code was sent
        return error;
      }
      if (answer.otpState) code.update(answer.otpState);
      return true;
    },

    verify: (entered, signal) => authService.verifyPasswordResetOtp(phone, role, entered, signal),

    mayRequest: code.mayRequest,
  };
}
