import { secureStorage } from '@/platform/secureStorage';
import type { NetworkAction } from '../network/networkAction';
import { TOKEN_KEY } from '../session/sessionTypes';

let token: string | null | undefined; // undefined: neither read nor set yet
let changes = 0; // of the token
let revision = 0; // of the session
const tokensOfSession = new Set<string | null>(); // once it has been given a new one
let reading: Promise<string | null | undefined> | null = null;

/**
 * The session's bearer token for all requests from now on. A different one begins a new session for the client, unless
 * `continueApiAuthSession` has named it.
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
  reading = null; // whatever the store still answers is history
}

/** The server has renewed the session's token: neither the new one nor a return to the former begins another session. */
export function continueApiAuthSession(former: string, renewed: string): void {
  tokensOfSession.add(former).add(renewed);
}

/** The bearer token; before the session store has set it, the stored one, read once for all who ask. */
export async function getApiAuthToken(): Promise<string | null> {
  if (token !== undefined) return token;
  reading ??= secureStorage.get(TOKEN_KEY).catch(() => undefined);
  const read = reading;
  const stored = await read;
  if (reading === read) {
    reading = null;
    token = stored; // a failed read leaves it unknown, and the next request reads again
  }
  if (token === undefined) throw new Error('Không đọc được phiên đăng nhập. Vui lòng thử lại.');
  return token;
}

/** Rises with every other session, not with a renewed token. `getAuthSessionRevision` also counts the saves of the same one. */
export const getApiSessionRevision = (): number => revision;

/** Whether an Authorization header, if any, is the current session's own. */
export const isOwnAuthorization = (header: unknown): boolean => !header || header === `Bearer ${token}`;

/** A check that answers whether the session is still the one of this moment. */
export function captureApiAuthSession(): () => boolean {
  const captured = revision;
  return () => captured === revision;
}

/** A check that answers whether requests still carry the token of this moment. A renewed one ends that, too. */
export function captureApiToken(): () => boolean {
  const captured = changes;
  return () => captured === changes;
}

const revisionsOfActions = new WeakMap<NetworkAction, number>();

/** The session in which an action sent its first request: all its requests belong to that one. */
export function sessionRevisionOf(action: NetworkAction): number {
  const known = revisionsOfActions.get(action);
  if (known !== undefined) return known;
  revisionsOfActions.set(action, revision);
  return revision;
}
