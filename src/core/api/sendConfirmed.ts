import { isCancel } from 'axios';
import { wasNeverSent } from '../network/actionFailures';
import { Unconfirmed, wasRefused } from './apiErrors';
import { captureApiAuthSession } from './apiToken';

interface Confirmation<Answer> {
  /**
   * Asks the server what has become of the write. Returns null if that stays unknown, and 'notDone' if the write was not
   * carried out and will not be. `isUnknown` is false if the write was refused and `mayBeDone` answered true.
   */
  lookUp(isUnknown: boolean): Promise<Answer | 'notDone' | null>;
  /** What the user reads if the outcome stays unknown. */
  unconfirmedText: string;
  /** Whether the write may have been refused because an earlier try has carried it out. The server is then asked, too. */
  mayBeDone?(refusal: unknown): boolean;
  /** Whether the user still waits for the outcome. Default: whether the session is still the same. */
  isCurrent?(): boolean;
}

/**
 * Sends a write, once. If its answer is lost, asks the server what has become of the write. Fails as `Unconfirmed` if
 * that stays unknown, and with the write's own failure if the write was not carried out.
 */
export async function sendConfirmed<Answer>(
  send: () => Promise<Answer>,
  { lookUp, unconfirmedText, mayBeDone = () => false, isCurrent = captureApiAuthSession() }: Confirmation<Answer>,
): Promise<Answer> {
  try {
    return await send();
  } catch (failure) {
    const isUnknown = !wasRefused(failure) && !wasNeverSent(failure); // true after a 408, too: asking does no harm
    if (isCancel(failure) || !isCurrent() || !(isUnknown || mayBeDone(failure))) throw failure;
    const found = await lookUp(isUnknown).catch(() => null);
    if (!isCurrent() || found === 'notDone') throw failure;
    if (found !== null) return found;
    throw isUnknown ? new Unconfirmed(unconfirmedText) : failure;
  }
}
