import { CanceledError } from 'axios';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { setApiAuthToken } from '../api/apiToken';
import { createSerialQueue } from '../clock/serialQueue';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { hooks } from '../hooks';
import { getAuthSessionRevision, raiseAuthSessionRevision } from './sessionRevision';
import { AUTH_PROFILE_KEY, type AuthSession, type AuthStoreAccess, TOKEN_KEY } from './sessionTypes';

/** Every write of the stored session runs in this queue. */
export const mutateAuthStorage = createSerialQueue();

/**
 * Gives the token to the REST client and stores the session. The caller then sets it in `useAuthStore`. Fails if
 * `isCurrent` is false before or after the write. What was written is removed then.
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
 * Saves a session. Fails if it could not be stored, if it is no longer wanted (then as a cancellation), or if another
 * save or a sign-out has begun meanwhile. `undo` then restores what is stored, unless that newer change decides about
 * it.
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
      store.set({ loading: false }); // a sign-in that was running has ended by this save, too
    }
    mutateAuthStorage(async () => {
      if (isNewest()) await undo();
    }).catch(() => {});
    throw isWanted() ? error : new CanceledError();
  }
}

/**
 * A session needs the token and the profile, which lie in two stores. If the app ends between two of these writes, the
 * next start finds nobody signed in, and never the token of one account with the profile of another.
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
