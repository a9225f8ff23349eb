import { answerStatus, isOutcomeUnknown } from '../api/apiErrors';
import type { UserRole } from '../config/appVariant';
import { networkActionFor } from '../network/networkAction';
import {
  clearOtpRequestCooldown,
  forgetOtpRequestResult,
  hasOtpRequestResult,
  hydrateOtpRequests,
  type OtpRequestResult,
  otpRequestDeadline,
  otpRequestEnded,
  otpRequestKey,
  requestOtpOnce,
} from './otpRequests';
import { expiredOtpError } from './otpTexts';
import { clearPendingRegistrationOtp } from './pendingRegistrationOtp';
import { postCodeCheck, postPublic } from './publicRequest';
import { keepRegistrationPhoneProof } from './registrationPhoneProofs';

interface CodeStatus {
  status: 'ACTIVE' | 'EXPIRED' | 'UNAVAILABLE';
  expiresAt: string;
  serverTime: string;
  /** "failed": the text message was not sent. */
  gatewayOutcome?: string;
}

interface PhoneProof {
  role: UserRole;
  phone: string;
  proof: string;
  expiresAt: string;
  serverTime: string;
}

const PATH = '/auth/registration-phone';
const LONGEST_CODE_MS = 300_000;
const LONGEST_JOIN_MS = 3_000;
const LONGEST_PROOF_MS = 86_400_000;
const LONGEST_PROOF = 2_048;

/** Proves a phone number before it is registered. */
export const registrationPhoneService = {
  /**
   * Requests a code. If the answer to an earlier request was lost, in this run or the last, the server gives it again.
   * An earlier request that is still running is waited for, but not for long: otherwise two codes would be sent, and
   * the user might enter the wrong one.
   *
   * `restart` replaces the open code; `failedChallenge` names a code whose text message was not sent.
   */
  async request(
    role: UserRole,
    phone: string,
    signal: AbortSignal,
    restart = false,
    failedChallenge?: string,
  ): Promise<OtpRequestResult> {
    const key = otpRequestKey('registration-phone', role, phone);
    let restarts = restart;
    if (restart) {
      await hydrateOtpRequests();
      await otpRequestEnded(key, LONGEST_JOIN_MS);
      stopIfAborted(signal);
      const answerWasLost = !failedChallenge && otpRequestDeadline(key) > 0 && !hasOtpRequestResult(key);
      if (answerWasLost) {
        const open = await registrationPhoneService.recover(role, phone, signal);
        stopIfAborted(signal);
        if (open) return open;
        restarts = false;
      }
      clearOtpRequestCooldown(key);
    }

    let wasSent = false;
    const send = async () => {
      wasSent = true;
      await networkActionFor(signal)?.beforeRequest(signal);
      const body = { role, phone, restart: restarts || undefined, failedChallenge };
      const request = { skipNetworkNotice: true }; // the screen tells the user, if they are still there
      return postPublic<OtpRequestResult>(`${PATH}/request`, body, { request }); // goes on if the user leaves
    };
    let answer: OtpRequestResult;
    try {
      answer = await requestOtpOnce(key, phone, send, signal);
    } catch (error) {
      if (signal.aborted || !mayHaveIssuedCode(error)) throw error;
      const open = await registrationPhoneService.recover(role, phone, signal).catch(() => null);
      if (!open || signal.aborted) throw error;
      if (failedChallenge && !(await isReplaced(role, phone, failedChallenge, signal))) throw error;
      return open;
    }
    return wasSent || !answer.challenge ? answer : confirmReplayed(key, role, phone, answer, signal);
  },

  /** The answer to the last request, if its code is still open at the server; otherwise null. */
  async recover(role: UserRole, phone: string, signal: AbortSignal): Promise<OtpRequestResult | null> {
    const request = { resumeReadOnReconnect: true };
    const answer = await postPublic<OtpRequestResult | ''>(`${PATH}/recover`, { role, phone }, { signal, request });
    return answer || null;
  },

  status(role: UserRole, phone: string, challenge: string, signal?: AbortSignal): Promise<CodeStatus> {
    const request = { resumeReadOnReconnect: true };
    return postPublic(`${PATH}/status`, { role, phone, challenge }, { signal, request });
  },

  /** Checks the code and keeps the proof for the registration that follows. */
  async verify(
    role: UserRole,
    phone: string,
    challenge: string,
    code: string,
    signal: AbortSignal,
  ): Promise<PhoneProof> {
    const answer = await postCodeCheck<PhoneProof>(`${PATH}/verify`, { role, phone, challenge, code }, signal);
    const validMs = validityMs(answer);
    const isAsked = !signal.aborted && answer.role === role && answer.phone === phone;
    const isProof = typeof answer.proof === 'string' && answer.proof !== '' && answer.proof.length <= LONGEST_PROOF;
    if (!isAsked || !isProof || !(validMs > 0 && validMs <= LONGEST_PROOF_MS)) {
      throw new Error('Vui lòng xác minh lại SĐT.');
    }
    keepRegistrationPhoneProof(role, phone, answer.proof, validMs);
    await hydrateOtpRequests(); // or the next line would delete the stored waits of other codes
    clearOtpRequestCooldown(otpRequestKey('registration-phone', role, phone));
    await clearPendingRegistrationOtp(challenge).catch(() => {});
    return answer;
  },
};

/** Checks that the server still accepts the code of a remembered answer. Throws if it does not. */
async function confirmReplayed(
  key: string,
  role: UserRole,
  phone: string,
  answer: OtpRequestResult,
  signal: AbortSignal,
): Promise<OtpRequestResult> {
  const now = await registrationPhoneService.status(role, phone, answer.challenge ?? '', signal);
  stopIfAborted(signal);
  const validMs = validityMs(now);
  if (now.status === 'ACTIVE' && validMs > 0 && validMs <= LONGEST_CODE_MS) {
    return { ...answer, serverTime: now.serverTime, expiresAt: now.expiresAt };
  }
  forgetOtpRequestResult(key);
  throw expiredOtpError('Mã xác minh không còn hiệu lực. Vui lòng yêu cầu lại.');
}

async function isReplaced(role: UserRole, phone: string, challenge: string, signal: AbortSignal): Promise<boolean> {
  const failed = await registrationPhoneService.status(role, phone, challenge, signal).catch(() => null);
  return !signal.aborted && (failed?.status === 'UNAVAILABLE' || failed?.status === 'EXPIRED');
}

/** Also true after a 429: a code that was sent before a restart of the app may still be open. */
const mayHaveIssuedCode = (error: unknown) => isOutcomeUnknown(error) || answerStatus(error) === 429;

const validityMs = ({ expiresAt, serverTime }: { expiresAt: string; serverTime: string }) =>
  Date.parse(expiresAt) - Date.parse(serverTime);

function stopIfAborted(signal: AbortSignal): void {
  if (signal.aborted) throw new Error('Đã dừng xác minh số điện thoại.');
}
