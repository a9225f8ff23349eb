import { laterInFront } from '@/core/screen/laterInFront';
import { useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, readPhoneMove } from '@/core/session/rememberedPhones';
import { getContactFieldFlow } from '../contact/contactFields';
import { isNotChanged, readPhoneResult } from './phoneChangeSteps';

/** So long a code may still be carried out. */
const REQUEST_LIVES_MS = 30 * 60_000;
/** The server may be away while the connection stands. */
const SETTLE_AGAIN_MS = 10_000;

let callOffNext = () => {};

/**
 * Finds out what became of a code whose answer the app never heard. If the number has changed, the app goes on in the
 * session that came with it, before the former one ends. Never fails: without a clear answer it asks again by itself.
 */
export async function settlePhoneMove(): Promise<void> {
  callOffNext();
  const { role, profile, token } = useAuthStore.getState();
  const move = await readPhoneMove(role);
  if (!move || move.accountId !== profile?.id) return;
  const flow = getContactFieldFlow(role, 'phone');
  await flow.load(); // settles the codes of the contact editor
  const isOpen = ['pending', 'verifying', 'uncertain'].includes(flow.getState().phase);
  if (isOpen || useAuthStore.getState().token !== token) return;

  const { signal } = new AbortController(); // nothing aborts it
  try {
    await readPhoneResult({ requestId: move.requestId, phone: move.to }, { role, signal });
  } catch (error) {
    const isOver = Math.abs(Date.now() - move.sentAt) > REQUEST_LIVES_MS;
    if (!isNotChanged(error)) {
      callOffNext();
      callOffNext = laterInFront(SETTLE_AGAIN_MS, () => void settlePhoneMove());
    } else if (isOver) await forgetPhoneMove(role);
  }
}
