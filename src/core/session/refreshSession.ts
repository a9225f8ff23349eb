import { CanceledError } from 'axios';
import { secureStorage } from '@/platform/secureStorage';
import { storage } from '@/platform/storage';
import { continueApiAuthSession } from '../api/apiToken';
import { clearAccountCaches } from '../api/memoryReadCache';
import { disconnectSocket } from '../api/socket';
import type { UserRole } from '../config/appVariant';
import { persistAuth, persistOrUndo } from './authStorage';
import { readProfile } from './readProfile';
import { setRememberedPhone } from './rememberedPhones';
import { isSignOutInProgress } from './sessionRevision';
import { AUTH_PROFILE_KEY, type AuthSession, type AuthStoreAccess, TOKEN_KEY, type UserProfile } from './sessionTypes';

export const refreshRiderSession = (store: AuthStoreAccess) => refreshOwnSession(store, 'rider');
export const refreshDriverSession = (store: AuthStoreAccess) => refreshOwnSession(store, 'driver');

/** Puts a new token of the same account in the place of `expectedToken`, or fails and leaves everything as it was. */
function refreshOwnSession(store: AuthStoreAccess, role: UserRole) {
  return async (session: AuthSession, expectedToken: string, signal: AbortSignal): Promise<void> => {
    const { id } = session.profile;
    const isWanted = () =>
      !signal.aborted && !isSignOutInProgress() && store.get().token === expectedToken && isProfile(store, id, role);
    if (!isWanted() || session.profile.role !== role || !session.token) throw new CanceledError();

    const profile = readProfile({ ...store.get().profile, ...session.profile });
    if (!profile) throw new CanceledError();
    const renewed = { token: session.token, profile };
    continueApiAuthSession(expectedToken, session.token);
    await persistOrUndo(store, renewed, isWanted, async () => {
      const { token, profile } = store.get();
      if (token !== expectedToken || !profile) return;
      // Both at once, and without a look at what is there: a storage that has just failed would fail again. They are of one account.
      await Promise.all([secureStorage.set(TOKEN_KEY, token), storage.set(AUTH_PROFILE_KEY, JSON.stringify(profile))]);
    });
    clearAccountCaches();
    if (session.token !== expectedToken) disconnectSocket(); // connects again with the new token
    store.set({ ...renewed, role, error: null });
  };
}

/**
 * Lays fields of a newer read over the profile. Those of another account are ignored. After a changed number the next
 * sign-in offers the new one.
 */
export const syncProfile =
  (store: AuthStoreAccess) =>
  async (fields: Partial<UserProfile> & Pick<UserProfile, 'id' | 'role'>): Promise<void> => {
    const { token, profile } = store.get();
    const { id, role } = fields;
    if (!token || !profile || !isProfile(store, id, role)) return;

    const merged = readProfile({ ...profile, ...fields }) ?? profile;
    store.set({ profile: merged, role });
    if (profile.phone && profile.phone !== merged.phone) setRememberedPhone(role, merged.phone).catch(() => {});
    const isCurrent = () => store.get().token === token && isProfile(store, id, role);
    await persistAuth(store, { token, profile: merged }, isCurrent).catch(() => {}); // memory keeps the newer profile
  };

function isProfile({ get }: AuthStoreAccess, id: string, role: UserRole): boolean {
  const { profile } = get();
  return profile?.id === id && profile.role === role;
}
