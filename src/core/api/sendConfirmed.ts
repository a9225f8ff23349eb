import { isCancel } from 'axios';
import { wasNeverSent } from '../network/actionFailures';
import { Unconfirmed, wasRefused } from './apiErrors';
import { captureApiAuthSession } from './apiToken';

interface Confirmation<Answer> {
  /**
   * Asks the server what has become of the write. Null: that cannot be told. 'notDone': it was not carried out, and will not
   * be. `isUnknown`: the write had no usable answer; otherwise it was refused, and `mayBeDone`.
   */
  lookUp(isUnknown: boolean): Promise<Answer | 'notDone' | null>;
  /** What the user reads when nobody can tell. */
  unconfirmedText: string;
  /** Refusals that an earlier try may have caused, by doing it already: after them the server is asked, too. */
  mayBeDone?(refusal: unknown): boolean;
  /** Whether the user still waits for the outcome. As a rule: whether they are still signed in. */
  isCurrent?(): boolean;
}

/**
 * Sends a write, once. When its answer is lost, the server is asked what has become of it. Fails as `Unconfirmed` when that
 * settles nothing, and as the write did when it was not carried out.
 */
export async function sendConfirmed<Answer>(
  send: () => Promise<Answer>,
  { lookUp, unconfirmedText, mayBeDone = () => false, isCurrent = captureApiAuthSession() }: Confirmation<Answer>,
): Promise<Answer> {
  try {
    return await send();
  } catch (failure) {
    const isUnknown = !wasRefused(failure) && !wasNeverSent(failure); // after a 408, too: to ask does no harm
    if (isCancel(failure) || !isCurrent() || !(isUnknown || mayBeDone(failure))) throw failure;
    const found = await lookUp(isUnknown).catch(() => null);
    if (!isCurrent() || found === 'notDone') throw failure;
    if (found !== null) return found;
    throw isUnknown ? new Unconfirmed(unconfirmedText) : failure;
  }
}
