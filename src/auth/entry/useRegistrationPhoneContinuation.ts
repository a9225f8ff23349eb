import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { isSignedIn } from '@/core/session/authStore';
import { readRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import { useLatest } from '@/platform/useLatest';

interface ContinuationNavigation {
  navigate(name: 'RegistrationPhoneOtp', params: { phone: string; returnToRegistration: true }): void;
}

/**
 * For a registration form whose phone number has no proof yet. The returned function sends the user to verify the
 * number. If the form is unchanged when they come back (`identity` is the same), the registration goes on by itself.
 */
export function useRegistrationPhoneContinuation(
  role: UserRole,
  phone: string,
  identity: string,
  navigation: ContinuationNavigation,
  submit: () => void,
): () => void {
  const latest = useLatest({ phone: phone.trim(), identity, submit });
  const waitingIdentity = useRef<string | null>(null);
  const isFocused = useIsFocused();

  useEffect(() => {
    if (!isFocused) return;
    const form = latest.current;
    const isUnchanged = waitingIdentity.current === form.identity;
    waitingIdentity.current = null;
    if (isUnchanged && !isSignedIn() && readRegistrationPhoneProof(role, form.phone)) form.submit();
  }, [isFocused, role, latest]);

  return () => {
    const form = latest.current;
    waitingIdentity.current = form.identity;
    navigation.navigate('RegistrationPhoneOtp', { phone: form.phone, returnToRegistration: true });
  };
}
