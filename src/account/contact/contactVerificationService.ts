import { apiClient } from '@/core/api/apiClient';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { forgetOtpRequestResult, otpRequestKey } from '@/core/signIn/otpRequests';
import { type EmailVerificationRequest, readEmailVerification } from './emailVerificationService';
import { type PhoneChangeRequest, phoneChangeServiceOf } from './phoneChangeService';

export type ContactKind = 'phone' | 'email';

interface OpenRequests {
  phone: PhoneChangeRequest;
  email: EmailVerificationRequest;
}

const readers: { [Kind in ContactKind]: (role: UserRole, signal: AbortSignal) => Promise<OpenRequests[Kind] | null> } =
  {
    phone: (role, signal) => phoneChangeServiceOf(role).getMine(signal),
    async email(_role, signal) {
      const options = { signal, skipNetworkNotice: true };
      const { data } = await apiClient.get<unknown>('/me/email-verification', options);
      return data ? readEmailVerification(data) : null;
    },
  };

/** The calls that changes of the phone number and of the e-mail address have in common. */
export const contactVerificationService = {
  /** The open request, or a rejected one that the user has not acknowledged. */
  get: <Kind extends ContactKind>(
    role: UserRole,
    kind: Kind,
    signal: AbortSignal,
  ): Promise<OpenRequests[Kind] | null> => readers[kind](role, signal),

  /** The user has read why a request was rejected. The server does not return it any more after that. */
  async acknowledge(role: UserRole, kind: ContactKind, requestId: string, signal: AbortSignal): Promise<void> {
    const { profile, token } = useAuthStore.getState();
    const phonePath = role === 'driver' ? '/drivers/me/phone-change' : '/me/rider-phone-change';
    const path = kind === 'email' ? '/me/email-verification' : phonePath;
    await apiClient.post(`${path}/acknowledge`, { requestId }, { signal });
    if (signal.aborted || useAuthStore.getState().token !== token) return;
    forgetOtpRequestResult(otpRequestKey(kind === 'email' ? 'email' : 'phone-change', role, profile?.id ?? ''));
  },
};
