import { useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, readPhoneMove } from '@/core/session/rememberedPhones';
import { getContactFieldFlow } from '../contact/contactFields';

/**
 * Finds out what became of a code whose answer was lost. If the number has changed, the app takes over the new session
 * before the old one ends. Never throws: if the server does not answer, the flow asks again later.
 */
export async function settlePhoneMove(): Promise<void> {
  const { role, profile } = useAuthStore.getState();
  const move = await readPhoneMove(role);
  if (!move || move.accountId !== profile?.id) return;
  const flow = getContactFieldFlow(role, 'phone');
  await flow.load();
  const { loaded, phase } = flow.getState();
  const isOpen = ['pending', 'verifying', 'uncertain'].includes(phase);
  if (loaded && !isOpen) await forgetPhoneMove(role);
}
