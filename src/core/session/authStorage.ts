import { CanceledError } from 'axios';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { setApiAuthToken } from '../api/apiToken';
import { createSerialQueue } from '../clock/serialQueue';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { hooks } from '../hooks';
import { getAuthSessionRevision, raiseAuthSessionRevision } from './sessionRevision';
import { AUTH_PROFILE_KEY, type AuthSession, type AuthStoreAccess, TOKEN_KEY } from './sessionTypes';

/** Whatever writes the session runs here. */
export const mutateAuthStorage = createSerialQueue();

/**
 * Gives the token to the REST client and stores the session; the caller publishes it after that.
 * `isCurrent` is asked before and after the write: a session that nobody wants any more leaves nothing behind.
 */
export async function persistAuth(
  { get }: AuthStoreAccess,
  session: AuthSession,
  isCurrent: () => boolean,
  revision = raiseAuthSessionRevision(),
): Promise<void> {
  const isNewest = () => getAuthSessionRevision() === revision;
  setApiAuthToken(session.token);
  accessDiag('AD04', 'session_save_start');

  try {
    await mutateAuthStorage(async () => {
      if (!isCurrent() || !isNewest()) throw new CanceledError();
      await writeStoredSession(session);
      if (isCurrent()) return;
      await removeStoredSession();
      throw new CanceledError();
    });
  } catch {
    accessDiag('AD04', 'session_save_failed', { reason: 'storage_timeout' });
    if (isNewest()) setApiAuthToken(get().token);
    throw new Error('Không lưu được phiên đăng nhập. Vui lòng thử lại.');
  }
  accessDiag('AD04', 'session_save_done');
  const { id, role } = session.profile;
  hooks.selectPreferenceAccount({ id, role });
}

/**
 * The save of a session that must come to stand alone: when it fails, is no longer wanted, or another save or a sign-out
 * came between, `undo` runs behind the other writes and the save fails, as cancelled when nobody waits for it.
 */
export async function persistOrUndo(
  store: AuthStoreAccess,
  session: AuthSession,
  isWanted: () => boolean,
  undo: () => Promise<void>,
): Promise<void> {
  const revision = raiseAuthSessionRevision();
  const isNewest = () => getAuthSessionRevision() === revision;
  try {
    await persistAuth(store, session, isWanted, revision);
    if (!isWanted() || !isNewest()) throw new CanceledError();
  } catch (error) {
    if (isNewest()) {
      setApiAuthToken(store.get().token);
      store.set({ loading: false }); // also for a sign-in that this save overtook
    }
    mutateAuthStorage(async () => {
      if (isNewest()) await undo();
    }).catch(() => {});
    throw isWanted() ? error : new CanceledError();
  }
}

/**
 * Token and profile count only together, and no transaction spans both stores. In this order an interruption at any
 * point leaves "signed out", never one account's token beside the other's profile.
 */
async function writeStoredSession({ token, profile }: AuthSession): Promise<void> {
  if ((await secureStorage.get(TOKEN_KEY)) !== token) {
    await storage.remove(AUTH_PROFILE_KEY);
    await secureStorage.set(TOKEN_KEY, token);
  }
  await storage.set(AUTH_PROFILE_KEY, JSON.stringify(profile));
}

export async function removeStoredSession(): Promise<void> {
  await Promise.all([secureStorage.remove(TOKEN_KEY), storage.remove(AUTH_PROFILE_KEY)]);
}
