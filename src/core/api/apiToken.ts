import { secureStorage } from '@/platform/secureStorage';
import type { NetworkAction } from '../network/networkAction';
import { TOKEN_KEY } from '../session/sessionTypes';

let token: string | null | undefined; // undefined: neither read nor set yet
let changes = 0; // counts the changes of the token
let revision = 0; // counts the sessions
const tokensOfSession = new Set<string | null>(); // the former and the new token, if the server has renewed it
let reading: Promise<string | null | undefined> | null = null;

/**
 * Sets the bearer token for all requests from now on. Another token begins a new session, unless
 * `continueApiAuthSession` has announced it.
 */
export function setApiAuthToken(next: string | null): void {
  if (next !== token) {
    changes += 1;
    if (!tokensOfSession.has(next)) {
      revision += 1;
      tokensOfSession.clear();
    }
  }
  token = next;
  reading = null; // ignores the stored token if it is being read just now
}

/** Announces a renewed token: changing to it, or back to the former one, begins no new session. */
export function continueApiAuthSession(former: string, renewed: string): void {
  tokensOfSession.add(former).add(renewed);
}

/** The bearer token. Until the session store has set it, this is the stored one; concurrent callers share one reading. */
export async function getApiAuthToken(): Promise<string | null> {
  if (token !== undefined) return token;
  reading ??= secureStorage.get(TOKEN_KEY).catch(() => undefined);
  const read = reading;
  const stored = await read;
  if (reading === read) {
    reading = null;
    token = stored; // undefined if the reading failed: the next request reads again
  }
  if (token === undefined) throw new Error('Không đọc được phiên đăng nhập. Vui lòng thử lại.');
  return token;
}

/** Rises with each new session, not with a renewed token. `getAuthSessionRevision` rises with every save, too. */
export const getApiSessionRevision = (): number => revision;

/** Whether an Authorization header carries the current token. A missing header counts as current, too. */
export const isOwnAuthorization = (header: unknown): boolean => !header || header === `Bearer ${token}`;

/** Returns a function that tells whether the session is still the same as now. */
export function captureApiAuthSession(): () => boolean {
  const captured = revision;
  return () => captured === revision;
}

/** Returns a function that tells whether the token is still the same as now. It is not after a renewal. */
export function captureApiToken(): () => boolean {
  const captured = changes;
  return () => captured === changes;
}

const revisionsOfActions = new WeakMap<NetworkAction, number>();

/** The session in which an action sent its first request. All requests of the action belong to this session. */
export function sessionRevisionOf(action: NetworkAction): number {
  const known = revisionsOfActions.get(action);
  if (known !== undefined) return known;
  revisionsOfActions.set(action, revision);
  return revision;
}
