import type { AxiosRequestConfig } from 'axios';
import { requireRecord } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { amount, isRecord, type Readers, record, requiredText, text } from '@/core/api/readFields';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { readProfile } from '@/core/session/readProfile';
import type { AuthSession } from '@/core/session/sessionTypes';
import { otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';
import { driverService } from '@/rides/service/driverService';
import { profileService } from '@/wallet/profileService';

/** One change of the account's phone number. Its times are those of the server's clock, like `serverTime`. */
export interface PhoneChangeRequest {
  requestId: string;
  /** The new number. */
  phone: string;
  /** PENDING (an operator checks it) or ACTIVE while it is open, then REJECTED or APPLIED. */
  status: string;
  serverTime: string;
  requestExpiresAt: string;
  /** When the last code expires. Empty if none was sent yet. */
  otpExpiresAt?: string | null;
  /** NaN if the server names no wait, although it must. */
  retryAfterSec: number;
  rejectionReason?: string | null;
  /** The photo that came with the request. */
  subscriberInfoProofUrl?: string | null;
}

export interface PhoneChangeResult {
  request: PhoneChangeRequest;
  /** Replaces the session in which the change was made. */
  session: AuthSession;
  /** A driver's dossier after the change. */
  onboarding?: unknown;
}

const LIMIT_MS = 15_000;

const PHONE_CHANGE: Readers<PhoneChangeRequest> = {
  requestId: requiredText,
  phone: requiredText,
  status: requiredText,
  serverTime: requiredText,
  requestExpiresAt: requiredText,
  otpExpiresAt: text,
  retryAfterSec: amount,
  rejectionReason: text,
  subscriberInfoProofUrl: text,
};

/** Throws if the answer holds no phone change. */
const readRequest = (answer: unknown): PhoneChangeRequest => requireRecord(answer, record(PHONE_CHANGE), 'requestId');

function readResult(answer: unknown): PhoneChangeResult {
  const { request, session, onboarding } = isRecord(answer) ? answer : {};
  const { token, profile } = isRecord(session) ? session : {};
  const account = readProfile(profile);
  if (!account || typeof token !== 'string' || !token) throw new Error('The answer holds no new session.');
  return { request: readRequest(request), session: { token, profile: account }, onboarding };
}

interface RoleOptions {
  role: UserRole;
  path: string;
  /** True for riders: their pages say by themselves that the connection is gone. */
  skipNetworkNotice: boolean;
}

function createPhoneChangeService({ role, path, skipNetworkNotice }: RoleOptions) {
  const call = (request: AxiosRequestConfig, signal: AbortSignal): Promise<unknown> =>
    requestWithDeadline(
      async (ownSignal) => {
        const limits = { timeout: LIMIT_MS, signal: ownSignal, skipTransientReadRetry: true, skipNetworkNotice };
        return (await apiClient.request<unknown>({ ...request, ...limits })).data;
      },
      LIMIT_MS,
      signal,
      { skipNetworkNotice },
    );
  const post = (step: string, data: object, signal: AbortSignal) =>
    call({ method: 'post', url: `${path}/${step}`, data }, signal);

  return {
    /** The open request, or a rejected one that the user has not acknowledged. */
    async getMine(signal: AbortSignal): Promise<PhoneChangeRequest | null> {
      const answer = await call({ url: path }, signal);
      return answer ? readRequest(answer) : null; // no open request: null, or an empty body
    },

    /** Requests a code for the new number, at most one in five minutes. */
    request(phone: string, signal: AbortSignal, subscriberInfoProofUrl?: string): Promise<PhoneChangeRequest> {
      const { profile, token } = useAuthStore.getState();
      const body = { phone, ...(subscriberInfoProofUrl ? { subscriberInfoProofUrl } : {}) };
      return requestOtpOnce(
        otpRequestKey('phone-change', role, profile?.id ?? ''),
        [phone, token, subscriberInfoProofUrl ?? ''].join(':'),
        async () => readRequest(await post('request', body, signal)),
        signal,
      );
    },

    async verify(requestId: string, code: string, signal: AbortSignal): Promise<PhoneChangeResult> {
      const answer = await post('verify', { requestId, code }, signal);
      forgetAccount(role);
      return readResult(answer);
    },

    /** The result of an accepted code. Refused if no code of this request was accepted. */
    async result(requestId: string, signal: AbortSignal): Promise<PhoneChangeResult> {
      const answer = await call({ url: `${path}/result/${pathId(requestId)}` }, signal);
      if (role === 'driver') forgetAccount(role);
      return readResult(answer);
    },

    async cancel(requestId: string, signal: AbortSignal): Promise<void> {
      await post('cancel', { requestId }, signal);
    },
  };
}

/** Profiles that were read before the change still show the old number. */
function forgetAccount(role: UserRole): void {
  if (role === 'driver') driverService.invalidateProfile();
  profileService.invalidateProfile();
}

export const riderPhoneChangeService = createPhoneChangeService({
  role: 'rider',
  path: '/me/rider-phone-change',
  skipNetworkNotice: true,
});

export const driverPhoneChangeService = createPhoneChangeService({
  role: 'driver',
  path: '/drivers/me/phone-change',
  skipNetworkNotice: false,
});

export const phoneChangeServiceOf = (role: UserRole) =>
  role === 'driver' ? driverPhoneChangeService : riderPhoneChangeService;
