/*
 * Wraps the requests to the driver-applications endpoints: photo upload, submission, status by
 * phone number and a new OTP. Answers of submit and status are passed on as unknown, so callers
 * must check their shape.
 */
import type { AxiosRequestConfig } from 'axios';
import { apiClient } from '@/core/api/apiClient';
import type { authService } from '@/core/signIn/authService';
import { type OtpRequestResult, otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';
import { postUninterrupted } from '@/core/signIn/publicRequest';
import { uploadRegistrationImage } from '../registration/uploadRegistrationImage';

/** What the server offers to people who want to become drivers. */
export type DriverOnboardingCapabilities = Awaited<ReturnType<typeof authService.driverOnboardingCapabilities>>;

/** Applications of drivers. */
export const driverApplicationService = {
  /** Uploads a photo and returns its address on the server. */
  uploadImage(uri: string, mimeType = 'image/jpeg', signal?: AbortSignal): Promise<string> {
    return uploadRegistrationImage('/driver-applications/uploads', uri, photoName(uri, mimeType), mimeType, signal);
  },

  async submit(body: object, options?: AxiosRequestConfig): Promise<unknown> {
    return (await apiClient.post('/driver-applications/', body, options)).data;
  },

  async status(phone: string): Promise<unknown> {
    return (await apiClient.get('/driver-applications/status', { params: { phone } })).data;
  },

  resendOtp(phone: string, signal?: AbortSignal): Promise<OtpRequestResult> {
    // Handed over as a function, so that requestOtpOnce decides when it is sent.
    const send = () => postUninterrupted<OtpRequestResult>('/driver-applications/resend-otp', { phone });
    return requestOtpOnce(otpRequestKey('register', 'driver', phone), phone, send, signal);
  },
};

/**
 * Makes the ending match the MIME type: a path ending in IMG_1.HEIC with image/jpeg gives
 * IMG_1.jpg. A last segment without an ending gets none.
 */
function photoName(uri: string, mimeType: string): string {
  // A path that ends in a slash has an empty last segment, which only || replaces.
  const name = uri.split('/').at(-1) || `photo-${Date.now()}.jpg`;
  return name.replace(/\.\w+$/, mimeType.includes('png') ? '.png' : '.jpg');
}
