import { resolveWithin } from '@/platform/resolveWithin';
import { answerStatus, wasRefused } from '../api/apiErrors';
import { setApiAuthToken } from '../api/apiToken';
import { clearAllMemoryReadCaches } from '../api/memoryReadCache';
import { disconnectSocket } from '../api/socket';
import { hooks } from '../hooks';
import { actionWriteMayHaveCommitted, markActionConnectionFailure } from '../network/actionFailures';
import { runNetworkAction } from '../network/networkAction';
import { rememberPermissionIntroState } from '../permissions/introductionState';
import { authService } from '../signIn/authService';
import { mutateAuthStorage, removeStoredSession } from './authStorage';
import { clearRememberedPhone, getRememberedPhone } from './rememberedPhones';
import { isSignOutInProgress, markSignOut, raiseAuthSessionRevision } from './sessionRevision';
import type { AuthStoreAccess, UserProfile } from './sessionTypes';

const CALL_END_LIMIT_MS = 3_500;
const PREFERENCES_LIMIT_MS = 5_500;
const DISMISSAL_LIMIT_MS = 1_000;
const TRIP_AUDIO_LIMIT_MS = 3_500;
const PUSH_LIMIT_MS = 4_000;
const AVAILABILITY_LIMIT_MS = 4_000;

export interface SignOutOptions {
  /** Signs out even if the session cannot be removed from the phone's storage. */
  force?: boolean;
  /** Whether the next sign-in explains the permissions again. Default: true. */
  showPermissionIntroOnNextLogin?: boolean;
}

/**
 * Ends the session. The order matters: first the steps that need the valid token, then the phone forgets the account.
 * Returns at once if another sign-out is running.
 */
export const signOut =
  (store: AuthStoreAccess) =>
  async (options: SignOutOptions = {}): Promise<void> => {
    if (isSignOutInProgress()) return;
    markSignOut(true);
    raiseAuthSessionRevision();
    try {
      await endSession(store, options);
    } finally {
      setApiAuthToken(store.get().token); // replaces the token of a sign-in or renewal that was being stored
      store.set({ loading: false });
      markSignOut(false);
    }
  };

async function endSession({ get, set }: AuthStoreAccess, options: SignOutOptions): Promise<void> {
  const { force = false, showPermissionIntroOnNextLogin = true } = options;

  hooks.clearOnlineRecovery();
  await finishedWithin(CALL_END_LIMIT_MS, hooks.endCalls); // ending a call needs the open socket
  disconnectSocket();

  const { token, role, profile } = get();
  if (token) await finishedWithin(PREFERENCES_LIMIT_MS, () => hooks.flushPreferences(token));
  hooks.selectPreferenceAccount(null);
  if (role === 'driver') await finished(hooks.markVerificationDue);
  await finishedWithin(DISMISSAL_LIMIT_MS, hooks.dismissNotifications); // before the next step, whose notification must stay
  await finishedWithin(TRIP_AUDIO_LIMIT_MS, () => hooks.stopTripAudio({ sosProtected: false, notifyWhenSaved: true }));
  await Promise.all([
    finishedWithin(PUSH_LIMIT_MS, hooks.unregisterPush),
    finished(hooks.claimPlaces),
    role === 'driver' && finishedWithin(AVAILABILITY_LIMIT_MS, hooks.endAvailability),
  ]);
  await authService.logout(role).catch(() => {});

  const removed = await finished(() => mutateAuthStorage(removeStoredSession));
  if (!removed && !force) throw new Error('Chưa xoá được phiên trên thiết bị. Vui lòng thử đăng xuất lại.');
  setApiAuthToken(null);

  clearAllMemoryReadCaches();
  hooks.clearInbox();
  hooks.clearNews();
  hooks.clearRides(force);
  hooks.resetDispatch();
  hooks.forgetTopup();
  void deleteUnsent(profile).catch(() => {});

  const introducesAgain = token && !force && showPermissionIntroOnNextLogin;
  const introduction = introducesAgain ? rememberPermissionIntroState(role, 'signed-out') : undefined;
  set({
    token: null,
    profile: null,
    role: 'rider',
    error: null,
    loginLockedUntil: null,
    loginLockScope: null,
  });
  await introduction;
}

/** Deletes what the user has not sent yet: photos, also of identity papers, and a new phone number or e-mail address. */
async function deleteUnsent(profile: UserProfile | null): Promise<void> {
  const { deleteReencodedPhotos, deleteTakenPhotos } = await import('@/platform/photoFiles');
  const { forgetCameraDraft } = await import('../screen/cameraDraft');
  await Promise.all([
    deleteTakenPhotos(),
    deleteReencodedPhotos(),
    forgetCameraDraft(),
    profile && hooks.forgetContactChanges(profile),
  ]);
}

/**
 * Deletes the account on the server, then signs out. If the server refuses, nothing changes. If another user has signed
 * in before the answer comes, only what the phone keeps of the deleted account is removed.
 */
export const deleteAccount = (store: AuthStoreAccess) => async (): Promise<void> => {
  const { token, profile } = store.get();
  if (!token || !profile) return;
  const isSignedIn = () => store.get().profile?.id === profile.id;
  await deleteOnServer(token, isSignedIn);
  await forgetAccount(profile, isSignedIn);
  if (isSignedIn()) await signOut(store)({ force: true });
  await finished(() => hooks.deletePositions(profile.id)); // last, because positions are stored until the session ends
};

/**
 * Resolves if the account is deleted. If the answer leaves that open, and the user is still signed in, asks the server
 * whether the account exists.
 */
async function deleteOnServer(token: string, isSignedIn: () => boolean): Promise<void> {
  const { signal } = new AbortController(); // never aborted: the server may carry out what was sent
  try {
    await runNetworkAction(signal, () => authService.deleteAccount(token, signal));
  } catch (error) {
    if (!isSignedIn() || !actionWriteMayHaveCommitted(signal) || isRefusal(error)) throw error;
    const account = await authService.accountState();
    if (account === 'exists') markActionConnectionFailure(error); // the outcome is known: the account was not deleted
    if (account !== 'gone') throw error;
  }
}

/** A 401 or 404 is no refusal: an earlier request, whose answer was lost, may have deleted the account. */
const isRefusal = (error: unknown) => wasRefused(error) && ![401, 404].includes(answerStatus(error) ?? 0);

/** Removes what the phone keeps of a deleted account, and nothing of an account that has signed in since. */
async function forgetAccount(profile: UserProfile, isSignedIn: () => boolean): Promise<void> {
  const { id, role, phone } = profile;
  const forgetPhone = async () => {
    const isOwn = isSignedIn() || (await getRememberedPhone(role)) === phone; // a social sign-in may have no phone to compare
    if (isOwn) await clearRememberedPhone(role);
  };
  const steps = [forgetPhone, () => hooks.deletePlaces(id), () => hooks.forgetRegistration(profile)];
  await Promise.all(steps.map(finished));
}

/** Whether the step succeeded in time. A step that fails or hangs must not prevent the sign-out. */
const finishedWithin = (ms: number, step: () => Promise<unknown>): Promise<boolean> =>
  resolveWithin(finished(step), ms, false);

/** The same for steps that only use the phone's storage, which has a time limit of its own. */
async function finished(step: () => Promise<unknown>): Promise<boolean> {
  try {
    await step();
    return true;
  } catch {
    return false;
  }
}
