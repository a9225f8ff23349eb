import { CanceledError } from 'axios';
import { captureApiAuthSession, captureApiToken } from './apiToken';

/**
 * Reads data of the signed-in account. If the session ends before the answer comes, this fails as a cancellation. If the
 * token was renewed meanwhile, it reads again, because the answer may hold the former phone number.
 */
export async function readInSession<Answer>(read: () => Promise<Answer>): Promise<Answer> {
  const isSameSession = captureApiAuthSession();
  const isSameToken = captureApiToken();
  const answer = await read();
  if (!isSameSession()) throw new CanceledError();
  return isSameToken() ? answer : readInSession(read);
}
