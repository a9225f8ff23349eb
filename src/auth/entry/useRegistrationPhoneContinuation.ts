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
 * number; back at the form, which `identity` says is unchanged, the registration goes on by itself.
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
