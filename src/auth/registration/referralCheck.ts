import { apiClient } from '@/core/api/apiClient';
import { extractApiErrorCode } from '@/core/api/apiErrors';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { PUBLIC } from '@/core/signIn/publicRequest';
import { normalizeReferralCodeInput } from '@/wallet/invite/inviteCodes';
import { useRegistrationAvailabilityCheck } from './useRegistrationAvailabilityCheck';

/** A referral code that the server refuses, with the text for its field. */
export interface ReferralIssue {
  code: 'REFERRAL_CODE_INVALID' | 'REFERRAL_CODE_INACTIVE';
  title: string;
}

/** The code to send (undefined for an empty field), or why the code is refused. */
export type ReferralCheckResult = { ok: true; code: string | undefined } | { ok: false; issue: ReferralIssue };

const CHECK_LIMIT_MS = 8_000;

/** Returns the server's own spelling of the code, or undefined without a code. Throws if the server refuses it. */
export async function validateRegistrationReferralCode(
  text: string,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const code = normalizeReferralCodeInput(text);
  if (!code) return undefined;
  const path = `/invite/validate/${encodeURIComponent(code)}`;
  return requestWithDeadline(
    async (ownSignal) => {
      const request = { ...PUBLIC, timeout: CHECK_LIMIT_MS, signal: ownSignal };
      return (await apiClient.get<{ code?: string }>(path, request)).data.code;
    },
    CHECK_LIMIT_MS,
    signal,
  );
}

export function registrationReferralIssue(error: unknown): ReferralIssue | undefined {
  const code = extractApiErrorCode(error);
  if (code !== 'REFERRAL_CODE_INVALID' && code !== 'REFERRAL_CODE_INACTIVE') return undefined;
  return { code, title: 'Mã giới thiệu không hợp lệ' };
}

/** Checks the code of a referral field. Undefined means that the answer is not needed any more. */
export function useRegistrationReferralValidation(fieldText = '') {
  const scope = `registration-referral:${normalizeReferralCodeInput(fieldText)}`;
  const { checking, checkAvailability } = useRegistrationAvailabilityCheck(scope, true);

  const checkRegistrationReferral = async (text: string): Promise<ReferralCheckResult | undefined> => {
    const code = normalizeReferralCodeInput(text);
    if (!code) return { ok: true, code: undefined };
    try {
      const answer = await checkAvailability(code, async (signal) => ({
        available: true,
        code: await validateRegistrationReferralCode(code, signal),
      }));
      return answer && { ok: true, code: answer.code ?? code };
    } catch (error) {
      const issue = registrationReferralIssue(error);
      if (!issue) throw error;
      return { ok: false, issue };
    }
  };
  return { checkingReferral: checking, checkRegistrationReferral };
}
