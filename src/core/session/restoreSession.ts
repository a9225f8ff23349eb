/*
 * Fills the store at the start of the app from the token and the profile, which lie in two
 * different storages. Reading takes time, so the revision is noted before and compared after it,
 * and a session that came meanwhile wins. Each branch ends with `hydrated: true`, also after a
 * failed read.
 */
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { setApiAuthToken } from '../api/apiToken';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { hooks } from '../hooks';
import { readProfile } from './readProfile';
import { getAuthSessionRevision, isSignOutInProgress } from './sessionRevision';
import { AUTH_PROFILE_KEY, type AuthSession, type AuthStoreAccess, TOKEN_KEY, type UserProfile } from './sessionTypes';

/** Restores the session that is stored on the phone, unless a sign-in or sign-out has begun meanwhile. */
export const hydrate =
  ({ set, get }: AuthStoreAccess) =>
  async (): Promise<void> => {
    const revision = getAuthSessionRevision();
    const { token, profile } = get();
    if (token && profile) {
      setApiAuthToken(token);
      set({ hydrated: true });
      return;
    }

    accessDiag('AD01', 'session_hydrate_start');
    // Undefined means that the read failed, null that there is no usable session. Both end signed
    // out and differ only in the diagnostics.
    const session = await readStoredSession().catch(() => undefined);
    // What was read is now outdated. Only `hydrated` is set, since token, profile and role belong
    // to the newer sign-in or sign-out.
    if (getAuthSessionRevision() !== revision || isSignOutInProgress()) {
      set({ hydrated: true });
      return;
    }

    const found = session
      ? { hasSession: true, role: session.profile.role }
      : { hasSession: false, reason: session === null ? 'empty_cache' : 'storage_timeout' };
    accessDiag('AD01', 'session_hydrate_done', found);
    setApiAuthToken(session?.token ?? null);
    if (session) {
      const { id, role } = session.profile;
      hooks.selectPreferenceAccount({ id, role }, true);
      set({ ...session, role, hydrated: true });
    } else {
      hooks.clearOnlineRecovery();
      hooks.selectPreferenceAccount(null);
      set({ token: null, profile: null, role: 'rider', hydrated: true });
    }
  };

/** Null if the phone has no complete session: it needs both the token and the profile. */
async function readStoredSession(): Promise<AuthSession | null> {
  const [token, text] = await Promise.all([secureStorage.get(TOKEN_KEY), storage.get(AUTH_PROFILE_KEY)]);
  if (!token || text === null) return null;
  const profile = parseProfile(text);
  if (profile) return { token, profile };
  accessDiag('AD01', 'session_hydrate_failed');
  return null;
}

/**
 * Text that was cut off makes `JSON.parse` throw; it then counts like a profile without an id or a
 * known role.
 */
function parseProfile(text: string): UserProfile | null {
  try {
    return readProfile(JSON.parse(text));
  } catch {
    return null;
  }
}
