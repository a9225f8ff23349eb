import { type OtpRequestResult, otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';
import { postRepeatable } from '@/core/signIn/publicRequest';

export const riderApplicationService = {
  /** Asks again for the sign-up code of an approved application. */
  resendOtp(phone: string, signal: AbortSignal): Promise<OtpRequestResult> {
    const send = () => postRepeatable<OtpRequestResult>('/rider-applications/resend-otp', { phone }, signal);
    return requestOtpOnce(otpRequestKey('register', 'rider', phone), phone, send, signal);
  },
};
