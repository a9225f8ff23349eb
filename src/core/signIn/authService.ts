import { apiClient } from '../api/apiClient';
import { answerStatus, extractApiErrorCode } from '../api/apiErrors';
import { requestWithDeadline } from '../api/requestWithDeadline';
import type { UserRole } from '../config/appVariant';
import { DRIVER_PRIVACY_POLICY_VERSION } from '../config/legalRevisions';
import { readProfile } from '../session/readProfile';
import type { AuthSession } from '../session/sessionTypes';
import { driverLoginDevice } from './driverLoginDevice';
import { getInitialPinStatus, saveInitialPin } from './initialPin';
import {
  isOtpState,
  type OtpRequestResult,
  type OtpState,
  otpRequestEnded,
  otpRequestKey,
  requestOtpOnce,
} from './otpRequests';
import { PUBLIC, postPublic, postRepeatable, postUninterrupted, REQUEST_LIMIT_MS } from './publicRequest';
import type { DriverRegistration, RegistrationCompletion, RiderRegistration } from './registrationRequests';

/** What the server knows of a phone number in one role. */
export interface PhoneCheckResult {
  exists: boolean;
  /** False if the account has no PIN yet. A missing value tells nothing. */
  hasPassword?: boolean;
  /** The account signs in by one-time code on this device. */
  requiresLoginOtp?: boolean;
  /** Neither PIN nor code: the account belongs to a social sign-in. */
  socialLoginOnly?: boolean;
  /** State of an application that has no account yet. */
  applicationStatus?: 'PENDING_REVIEW' | 'AWAITING_OTP' | 'COMPLETED' | null;
  /** The code of a driver's application has expired. */
  registrationOtpExpired?: boolean;
}

interface OnboardingCapabilities {
  version: number;
  directRegistrationEnabled?: boolean;
  basicRegistrationEnabled?: boolean;
}

const CHECK_LIMIT_MS = 8_000;
const INVALID_SESSION = 'Chưa nhận được phiên đăng nhập hợp lệ. Vui lòng thử lại.';
const INVALID_REGISTRATION = 'Chưa nhận được phiên đăng ký hợp lệ. Vui lòng thử lại.';

/** The requests for signing in and registering. Failures of the REST client are thrown unchanged. */
export const authService = {
  driverOnboardingCapabilities(signal?: AbortSignal): Promise<OnboardingCapabilities> {
    return requestWithDeadline(
      async (ownSignal) => {
        const request = { ...PUBLIC, timeout: CHECK_LIMIT_MS, signal: ownSignal };
        return (await apiClient.get<OnboardingCapabilities>('/auth/driver/onboarding-capabilities', request)).data;
      },
      CHECK_LIMIT_MS,
      signal,
    );
  },

  async registerDriverDirect(registration: DriverRegistration, signal: AbortSignal): Promise<AuthSession> {
    const { application, registrationKey, kind } = registration;
    const path = kind === 'basic' ? '/auth/driver/register-basic' : '/auth/driver/register-direct';
    const answer = await postPublic<AuthSession>(path, { application, registrationKey }, { signal });
    const session = checkedSession(answer, INVALID_REGISTRATION);
    const { role, phone } = session.profile;
    if (role !== 'driver' || phone !== application.phone) throw new Error(INVALID_REGISTRATION);
    return session;
  },

  /** Reads the state of a code. Waits first for a running request for one, which the server may not know yet. */
  async otpStatus(
    phone: string,
    role: UserRole,
    purpose: 'reset' | 'register',
    signal?: AbortSignal,
    skipNetworkNotice = false,
  ): Promise<OtpState> {
    await otpRequestEnded(otpRequestKey(purpose, role, phone), REQUEST_LIMIT_MS);
    const options = { signal, request: { skipNetworkNotice } };
    const state = await postPublic<OtpState | null>('/auth/otp/status', { phone, role, purpose }, options);
    if (!isOtpState(state)) throw new Error('The answer does not say how the code stands.');
    return state;
  },

  /** Whether an e-mail address may be used for a new account. */
  async checkRegistrationEmail(role: UserRole, phone: string, email: string, signal?: AbortSignal): Promise<boolean> {
    const answer = await postPublic<{ available: boolean } | null>(
      '/auth/registration-email/check',
      { role, phone, email },
      { signal, limitMs: CHECK_LIMIT_MS },
    );
    if (typeof answer?.available !== 'boolean') throw new Error('The answer does not say whether the address is free.');
    return answer.available;
  },

  /** The answer decides which step of a sign-in or registration follows. */
  async checkPhone(
    phone: string,
    role: UserRole,
    signal?: AbortSignal,
    intent: 'login' | 'registration' = 'registration',
  ): Promise<PhoneCheckResult> {
    const forLogin = intent === 'login';
    const deviceId = forLogin && role === 'driver' ? await driverLoginDevice() : undefined;
    const answer = await postPublic<PhoneCheckResult | null>(
      '/auth/phone/check',
      { phone, role, deviceId, intent: forLogin ? intent : undefined },
      { signal, limitMs: CHECK_LIMIT_MS, stage: 'phone_check', request: { resumeReadOnReconnect: true } },
    );
    if (typeof answer?.exists !== 'boolean') throw new Error('The answer does not say whether there is an account.');
    return answer;
  },

  requestOtp(phone: string, purpose: string, role: UserRole, signal?: AbortSignal): Promise<OtpRequestResult> {
    const send = () => postUninterrupted<OtpRequestResult>('/auth/otp/request', { phone, purpose, role });
    return requestOtpOnce(otpRequestKey(purpose, role, phone), phone, send, signal);
  },

  async login(phone: string, password: string, role: UserRole, signal?: AbortSignal): Promise<AuthSession> {
    const deviceId = role === 'driver' ? await driverLoginDevice() : undefined;
    const answer = await postPublic<AuthSession>(
      '/auth/login',
      { deviceId, phone, password, role },
      { signal, stage: 'pin_login', request: { skipNetworkNotice: true } },
    );
    const session = checkedSession(answer);
    return { ...session, profile: { ...session.profile, requiresInitialPin: false } }; // the user has just entered one
  },

  async logout(role: UserRole): Promise<void> {
    const deviceId = role === 'driver' ? await driverLoginDevice().catch(() => undefined) : undefined;
    const options = { skipAuthSignOut: true, skipNetworkNotice: true };
    await requestWithDeadline(
      (signal) => apiClient.post('/auth/logout', deviceId && { deviceId }, { ...options, signal }),
      REQUEST_LIMIT_MS,
      undefined,
      { skipNetworkNotice: true },
    );
  },

  /** Deletes the account of this token. The answer counts even if another account is signed in by then. */
  async deleteAccount(token: string, signal?: AbortSignal): Promise<void> {
    const headers = { Authorization: `Bearer ${token}` };
    await apiClient.delete('/me/account', { signal, headers, skipAuthToken: true, skipAuthSignOut: true });
  },

  /** Whether the signed-in account still exists, for a deletion without an answer. */
  async accountState(): Promise<'exists' | 'gone' | 'unknown'> {
    try {
      await apiClient.get('/me/', { skipNetworkNotice: true });
      return 'exists';
    } catch (error) {
      const isGone = [401, 404].includes(answerStatus(error) ?? 0) && extractApiErrorCode(error) !== 'SESSION_REPLACED';
      return isGone ? 'gone' : 'unknown';
    }
  },

  async register(body: object): Promise<AuthSession> {
    return checkedSession((await apiClient.post<AuthSession>('/auth/register', body)).data);
  },

  /** Checks the code of an approved application, before the user chooses a PIN. */
  async verifyRegistrationOtp(role: UserRole, phone: string, otp: string, signal?: AbortSignal): Promise<void> {
    await postRepeatable(`/auth/${role}/verify-registration-otp`, { phone, otp }, signal);
  },

  async completeDriverRegistration(body: RegistrationCompletion, signal?: AbortSignal): Promise<AuthSession> {
    const completion = { ...body, privacyPolicyVersion: DRIVER_PRIVACY_POLICY_VERSION };
    return checkedSession(await postPublic('/auth/driver/complete-registration', completion, { signal }));
  },

  async completeRiderRegistration(body: RegistrationCompletion, signal?: AbortSignal): Promise<AuthSession> {
    return checkedSession(await postPublic('/auth/rider/complete-registration', body, { signal }));
  },

  async registerRiderDirect(registration: RiderRegistration, signal?: AbortSignal): Promise<AuthSession> {
    const { phoneVerificationProof, emailVerificationProof, phoneVerificationCode, password, ...application } =
      registration;
    const body = {
      application,
      password,
      phoneVerificationCode,
      phoneVerificationProof: phoneVerificationProof || undefined,
      emailVerificationProof: emailVerificationProof || undefined,
    };
    return checkedSession(await postPublic('/auth/rider/register-direct', body, { signal }));
  },

  riderPinStatus: (signal?: AbortSignal) => getInitialPinStatus('rider', signal),
  driverPinStatus: (signal?: AbortSignal) => getInitialPinStatus('driver', signal),
  createInitialRiderPin: (pin: string, signal?: AbortSignal) => saveInitialPin('rider', pin, signal),
  createInitialDriverPin: (pin: string, signal?: AbortSignal) => saveInitialPin('driver', pin, signal),

  async acceptDriverPrivacy(privacyPolicyVersion: string): Promise<void> {
    await apiClient.post('/auth/driver/accept-privacy', { privacyPolicyVersion });
  },

  /** Checks the code of a PIN reset without using it up. */
  async verifyPasswordResetOtp(phone: string, role: UserRole, otp: string, signal?: AbortSignal): Promise<void> {
    const body = { phone, role, otp };
    const { verified } = await postRepeatable<{ verified?: boolean }>('/auth/password/reset/verify-otp', body, signal);
    if (verified !== true) throw new Error('Chưa xác minh được mã. Vui lòng thử lại.');
  },

  async resetPassword(
    body: { phone: string; otp: string; password: string; role: UserRole },
    signal?: AbortSignal,
  ): Promise<object> {
    const answer = await postPublic<object | string | null>('/auth/password/reset', body, { signal });
    if (typeof answer !== 'object' || !answer) throw new Error('The answer does not say that the PIN was saved.');
    return answer;
  },
};

/** Throws if the answer is cut off or has no valid profile. */
function checkedSession(answer: AuthSession | null | undefined, message = INVALID_SESSION): AuthSession {
  if (!answer?.token || typeof answer.token !== 'string' || !readProfile(answer.profile)) throw new Error(message);
  return answer;
}
