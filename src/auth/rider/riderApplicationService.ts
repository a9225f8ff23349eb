/*
 * Repeats the request for a rider's sign-up code through requestOtpOnce, under a key that includes
 * the phone.
 */
import { type OtpRequestResult, otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';
import { postUninterrupted } from '@/core/signIn/publicRequest';

export const riderApplicationService = {
  /** Requests the sign-up code of an approved application again. */
  resendOtp(phone: string, signal: AbortSignal): Promise<OtpRequestResult> {
    // Passed on as a function, so nothing is sent before requestOtpOnce calls it.
    const send = () => postUninterrupted<OtpRequestResult>('/rider-applications/resend-otp', { phone });
    return requestOtpOnce(otpRequestKey('register', 'rider', phone), phone, send, signal);
  },
};
