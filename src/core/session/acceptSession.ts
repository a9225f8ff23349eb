import { CanceledError } from 'axios';
import { secureStorage } from '@/platform/secureStorage';
import type { UserRole } from '../config/appVariant';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { hooks } from '../hooks';
import { rememberPermissionIntroState } from '../permissions/introductionState';
import { persistOrUndo, removeStoredSession } from './authStorage';
import { readProfile } from './readProfile';
import { forgetPhoneMove, readPhoneMove } from './rememberedPhones';
import { isSignOutInProgress } from './sessionRevision';
import { type AuthSession, type AuthStoreAccess, TOKEN_KEY, type UserProfile } from './sessionTypes';

export const acceptOtpSession =
  (store: AuthStoreAccess) =>
  (session: AuthSession, signal: AbortSignal): Promise<AuthSession> =>
    acceptFreshAppSession(store, session, session.profile.role, signal);

export const acceptRiderSocialSession =
  (store: AuthStoreAccess) =>
  (session: AuthSession, signal: AbortSignal): Promise<AuthSession> =>
    acceptFreshAppSession(store, session, 'rider', signal);

/**
 * Signs the user in. Every kind of sign-in ends here. Fails as a cancellation if another session, a sign-out or an
 * abort comes first, and removes what it has stored by then.
 */
export async function acceptFreshAppSession(
  store: AuthStoreAccess,
  session: AuthSession,
  role: UserRole,
  signal: AbortSignal,
  { registered = false } = {},
): Promise<AuthSession> {
  const { token } = session;
  const profile = readProfile(session.profile);
  const isWanted = () => !signal.aborted && !isSignOutInProgress() && store.get().token === null;
  if (!isWanted() || profile?.role !== role) throw new CanceledError();
  if (role === 'driver') await requireVerification();
  if (!isWanted()) throw new CanceledError();

  await persistOrUndo(store, { token, profile }, isWanted, async () => {
    if (store.get().token === null && (await secureStorage.get(TOKEN_KEY)) === token) await removeStoredSession();
  });
  if (registered) void rememberPermissionIntroState(role, 'registration-pending');
  store.set({ token, profile, role, loading: false, error: null });
  void forgetSettledPhoneMove(profile);
  hooks.forgetRegistration(profile).catch(() => {});
  return { ...session, profile };
}

/**
 * Removes the stored change of a phone number if its outcome is known now: its account has signed in, or another
 * account with one of its two numbers. After the sign-in of any other account, the change stays stored.
 */
async function forgetSettledPhoneMove({ id, role, phone }: UserProfile): Promise<void> {
  const move = await readPhoneMove(role);
  if (move && (move.accountId === id || [move.from, move.to].includes(phone))) await forgetPhoneMove(role);
}

/** Notes that the new driver session must begin with a selfie check. If that cannot be stored, the sign-in fails. */
async function requireVerification(): Promise<void> {
  accessDiag('AD04', 'verification_mark_start');
  try {
    await hooks.markVerificationDue();
  } catch {
    accessDiag('AD04', 'verification_mark_failed');
    throw new Error('Không chuẩn bị được phiên tài xế. Vui lòng thử lại.');
  }
  accessDiag('AD04', 'verification_mark_done');
}
