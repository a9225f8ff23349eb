import { requireRecord } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { amount, isRecord, type Readers, record, requiredText, text } from '@/core/api/readFields';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { useAuthStore } from '@/core/session/authStore';
import { otpRequestKey, requestOtpOnce } from '@/core/signIn/otpRequests';

/** A code that was sent to an e-mail address. `expiresAt` and `serverTime` are both times of the server's clock. */
export interface EmailCode {
  /** Sent back to the server with the code. */
  challenge: string;
  expiresAt: string;
  serverTime: string;
  /** NaN if the server names no wait. */
  retryAfterSec: number;
}

/** The open verification of a new e-mail address. */
export interface EmailVerificationRequest extends EmailCode {
  requestId: string;
  email: string;
  /** PENDING or ACTIVE while it is open, otherwise REJECTED. */
  status: string;
  rejectionReason?: string | null;
}

const LIMIT_MS = 20_000;
const LONGEST_CHALLENGE = 2_048;
const LONGEST_PROOF_MS = 900_000;

const EMAIL_CODE: Readers<EmailCode> = {
  challenge: requiredText,
  expiresAt: requiredText,
  serverTime: requiredText,
  retryAfterSec: amount,
};

const EMAIL_VERIFICATION: Readers<EmailVerificationRequest> = {
  ...EMAIL_CODE,
  requestId: requiredText,
  email: requiredText,
  status: requiredText,
  rejectionReason: text,
};

const post = (step: string, body: object, signal: AbortSignal): Promise<unknown> =>
  requestWithDeadline(
    async (ownSignal) => {
      const options = { timeout: LIMIT_MS, signal: ownSignal, skipNetworkNotice: true };
      return (await apiClient.post<unknown>(`/me/email-verification/${step}`, body, options)).data;
    },
    LIMIT_MS,
    signal,
    { skipNetworkNotice: true },
  );

export const normalizeEmail = (email: string): string => email.trim().toLowerCase();

/** Throws if the answer holds no verification. */
export const readEmailVerification = (answer: unknown): EmailVerificationRequest =>
  requireRecord(answer, record(EMAIL_VERIFICATION), 'requestId');

/** Whether a text can be a challenge or a proof of the server. */
export const isEmailSecret = (secret: unknown): boolean =>
  typeof secret === 'string' && secret !== '' && secret.length <= LONGEST_CHALLENGE;

export const emailVerificationService = {
  /** Requests a code for the address, at most one in five minutes. */
  request(email: string, signal: AbortSignal): Promise<EmailCode> {
    const { profile, role, token } = useAuthStore.getState();
    return requestOtpOnce(
      otpRequestKey('email', profile?.role ?? role, profile?.id ?? ''),
      `${normalizeEmail(email)}:${token}`,
      async () => {
        return requireRecord(await post('request', { email }, signal), record(EMAIL_CODE));
      },
      signal,
    );
  },

  /** Returns the proof that the address is the user's. If the answer was lost, the same code may be sent again. */
  async verify(email: string, challenge: string, code: string, signal: AbortSignal): Promise<string> {
    const answer = await post('verify', { email, challenge, code }, signal);
    const { email: provenEmail, proof, expiresAt, serverTime } = isRecord(answer) ? answer : {};
    const validMs = Date.parse(String(expiresAt)) - Date.parse(String(serverTime));
    const isUsable = isEmailSecret(proof) && validMs > 0 && validMs <= LONGEST_PROOF_MS;
    if (signal.aborted || !isUsable || provenEmail !== normalizeEmail(email)) {
      throw new Error('Chưa xác minh được Gmail mới.');
    }
    return proof as string;
  },
};
