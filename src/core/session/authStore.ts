import { create } from 'zustand';
import { acceptOtpSession, acceptRiderSocialSession } from './acceptSession';
import { refreshDriverSession, refreshRiderSession, syncProfile } from './refreshSession';
import {
  completeDriverRegistration,
  completeRiderRegistration,
  register,
  registerDriverDirect,
  registerRiderDirect,
} from './register';
import { hydrate } from './restoreSession';
import type { AuthState, AuthStoreAccess } from './sessionTypes';
import { checkPhone, login, requestOtp, resetPassword } from './signIn';
import { deleteAccount, signOut } from './signOut';

const beforeRestore: AuthState = {
  token: null,
  profile: null,
  role: 'rider',
  hydrated: false,
  loading: false,
  error: null,
  loginOtpRequired: false,
  loginLockedUntil: null,
  loginLockScope: null,
};

const operationsOf = (store: AuthStoreAccess) => ({
  hydrate: hydrate(store),
  acceptOtpSession: acceptOtpSession(store),
  acceptRiderSocialSession: acceptRiderSocialSession(store),
  refreshRiderSession: refreshRiderSession(store),
  refreshDriverSession: refreshDriverSession(store),
  syncProfile: syncProfile(store),
  checkPhone: checkPhone(store),
  requestOtp: requestOtp(store),
  login: login(store),
  resetPassword: resetPassword(store),
  register: register(store),
  completeDriverRegistration: completeDriverRegistration(store),
  completeRiderRegistration: completeRiderRegistration(store),
  registerRiderDirect: registerRiderDirect(store),
  registerDriverDirect: registerDriverDirect(store),
  signOut: signOut(store),
  deleteAccount: deleteAccount(store),
  clearError: () => store.set({ error: null, loginOtpRequired: false }),
});

/** Who is signed in on this phone, and the operations that change it. */
export const useAuthStore = create<AuthState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...beforeRestore,
  ...operationsOf({ set, get }),
}));

/**
 * The id of the signed-in account; null if nobody is signed in. To tell accounts apart, compare this and not the token:
 * a changed phone number brings another token.
 */
export const signedInAccount = ({ token, profile }: AuthState): string | null =>
  token === null ? null : (profile?.id ?? '');

export const isSignedIn = () => useAuthStore.getState().token !== null;
