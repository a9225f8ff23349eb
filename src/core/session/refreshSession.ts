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

/** Replaces `expectedToken` by a new token of the same account. If that fails, everything stays as it was. */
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
      // Writes both without reading first, since a storage that has just failed may fail again. The order does not matter,
      // because the former and the new records belong to one account.
      await Promise.all([secureStorage.set(TOKEN_KEY, token), storage.set(AUTH_PROFILE_KEY, JSON.stringify(profile))]);
    });
    clearAccountCaches();
    if (session.token !== expectedToken) disconnectSocket(); // connects again with the new token
    store.set({ ...renewed, role, error: null });
  };
}

/**
 * Updates the profile with newer fields. Fields of another account are ignored. If the phone number has changed, the
 * next sign-in offers the new one.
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
    await persistAuth(store, { token, profile: merged }, isCurrent).catch(() => {}); // the newer profile stays in memory
  };

function isProfile({ get }: AuthStoreAccess, id: string, role: UserRole): boolean {
  const { profile } = get();
  return profile?.id === id && profile.role === role;
}
