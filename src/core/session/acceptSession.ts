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
 * The one way by which somebody becomes signed in. Fails as cancelled when another session, a sign-out or an abort
 * comes first, and takes back what it may have stored by then.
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

/** Whose move is noted may sign in on this phone after somebody else, who has neither of its numbers. */
async function forgetSettledPhoneMove({ id, role, phone }: UserProfile): Promise<void> {
  const move = await readPhoneMove(role);
  if (move && (move.accountId === id || [move.from, move.to].includes(phone))) await forgetPhoneMove(role);
}

/** A new driver session begins with a selfie check; without that mark there is no session. */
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
