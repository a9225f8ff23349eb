/*
 * Creates accounts on the server and signs the phone in with the session that comes back. The
 * routes through `runOperation` leave a text in the store and answer false or null, while the
 * direct ones throw. `loading` in the store is shared: all of them raise it, and those that take a
 * signal refuse to start while it is up. Each answer goes through `acceptRegistered`, which hands
 * it on as a new registration.
 */
import { CanceledError } from 'axios';
import type { UserRole } from '../config/appVariant';
import { authService } from '../signIn/authService';
import type { DriverRegistration, RegistrationCompletion, RiderRegistration } from '../signIn/registrationRequests';
import { acceptFreshAppSession } from './acceptSession';
import { isBusyOrAborted, runOperation } from './runOperation';
import { isSignOutInProgress } from './sessionRevision';
import type { AuthSession, AuthStoreAccess } from './sessionTypes';
import { reportDriverPrivacy } from './signIn';

export const register =
  (store: AuthStoreAccess) =>
  (body: Record<string, unknown>): Promise<boolean> => {
    const send = async () => {
      const session = await authService.register(body);
      return acceptRegistered(store, session, session.profile.role);
    };
    return runOperation(store, 'Đăng ký không thành công.', send).then(
      () => true,
      () => false,
    );
  };

/** Turns an approved application into an account. Null if that failed, with the text in `error`. */
export const completeRiderRegistration =
  (store: AuthStoreAccess) =>
  async (body: RegistrationCompletion, signal?: AbortSignal): Promise<AuthSession | null> => {
    // Answers null before the store is touched, so `loading` and `error` of a running operation
    // stay as they are.
    if (isBusyOrAborted(store, signal)) return null;
    const complete = async () =>
      acceptRegistered(store, await authService.completeRiderRegistration(body, signal), 'rider', signal);
    return runOperation(store, 'Không hoàn tất đăng ký khách.', complete).catch(() => null);
  };

export const completeDriverRegistration =
  (store: AuthStoreAccess) =>
  async (body: RegistrationCompletion, signal?: AbortSignal): Promise<AuthSession | null> => {
    if (isBusyOrAborted(store, signal)) return null;
    const complete = async () =>
      acceptRegistered(store, await authService.completeDriverRegistration(body, signal), 'driver', signal);
    const session = await runOperation(store, 'Không hoàn tất đăng ký tài xế.', complete).catch(() => null);
    // Not awaited: the caller has its session at once, whatever becomes of the report.
    if (session) void reportDriverPrivacy('driver');
    return session;
  };

/** Throws if the registration fails, because the form shows the failure itself. `error` stays empty. */
export const registerRiderDirect =
  (store: AuthStoreAccess) =>
  (registration: RiderRegistration, signal?: AbortSignal): Promise<AuthSession> =>
    registerDirect(store, 'rider', () => authService.registerRiderDirect(registration, signal), signal);

export const registerDriverDirect =
  (store: AuthStoreAccess) =>
  (registration: DriverRegistration, signal: AbortSignal): Promise<AuthSession> =>
    registerDirect(store, 'driver', () => authService.registerDriverDirect(registration, signal), signal);

async function registerDirect(
  store: AuthStoreAccess,
  role: UserRole,
  send: () => Promise<AuthSession>,
  signal?: AbortSignal,
): Promise<AuthSession> {
  // Stands before the first `set`, so a refused call cannot lower the `loading` of another
  // operation.
  if (isBusyOrAborted(store, signal) || store.get().token !== null || isSignOutInProgress()) throw new CanceledError();
  store.set({ loading: true, error: null });
  try {
    // The `await` is needed: without it, a rejected acceptance would bypass the `catch` and leave
    // `loading` up.
    return await acceptRegistered(store, await send(), role, signal);
  } catch (error) {
    store.set({ loading: false });
    throw error;
  }
}

/**
 * Without a signal of the caller, a fresh one is used that nobody can abort.
 */
const acceptRegistered = (
  store: AuthStoreAccess,
  session: AuthSession,
  role: UserRole,
  signal = new AbortController().signal,
) => acceptFreshAppSession(store, session, role, signal, { registered: true });
