import { answerStatus } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, notePhoneMove } from '@/core/session/rememberedPhones';
import { contactOtpOutcomeUncertain } from './contactChangeRules';
import { type PhoneChangeRequest, type PhoneChangeResult, phoneChangeServiceOf } from './phoneChangeService';

/**
 * Sends the code that changes the account's number. An accepted code ends the session and the old number within
 * minutes, even if its answer is lost. So the phone stores a note first, and the next start or sign-in finds out what
 * became of the code.
 */
export async function sendPhoneCode(
  role: UserRole,
  { requestId, phone }: Pick<PhoneChangeRequest, 'requestId' | 'phone'>,
  code: string,
  signal: AbortSignal,
): Promise<PhoneChangeResult> {
  const { id = '', phone: from = '' } = useAuthStore.getState().profile ?? {};
  const move = { accountId: id, requestId, from, to: phone, sentAt: Date.now() };
  await notePhoneMove(role, move).catch(() => {});
  try {
    return await phoneChangeServiceOf(role).verify(requestId, code, signal);
  } catch (error) {
    // A 401 says only that the session has ended.
    const isRefused = !contactOtpOutcomeUncertain(error) && answerStatus(error) !== 401;
    if (isRefused) void forgetPhoneMove(role);
    throw error;
  }
}
