import { CanceledError } from 'axios';
import { captureApiAuthSession, captureApiToken } from './apiToken';

/**
 * Reads what the server knows of the signed-in account. An answer for a session that has ended reaches nobody, not even
 * the next one of the same account. One from before a renewed token may hold the former phone number: it is asked again.
 */
export async function readInSession<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  const isSameSession = captureApiAuthSession();
  const isSameToken = captureApiToken();
  const answer = await read();
  if (!isSameSession()) throw new CanceledError();
  return isSameToken() ? answer : readInSession(read);
}
