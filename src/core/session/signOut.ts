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
  /** Signs out even when the phone's storage does not let go of the session. */
  force?: boolean;
  /** Whether the next sign-in explains the permissions again; true unless said otherwise. */
  showPermissionIntroOnNextLogin?: boolean;
}

/**
 * Ends the session. The one place that knows the order: what needs the server comes while the token is valid, what the
 * phone remembers goes after it. Settles at once while another sign-out runs.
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
      setApiAuthToken(store.get().token); // a sign-in or a new token that was being stored has given way
      store.set({ loading: false });
      markSignOut(false);
    }
  };

async function endSession({ get, set }: AuthStoreAccess, options: SignOutOptions): Promise<void> {
  const { force = false, showPermissionIntroOnNextLogin = true } = options;

  hooks.clearOnlineRecovery();
  await finishedWithin(CALL_END_LIMIT_MS, hooks.endCalls); // a call ends properly only over the open socket
  disconnectSocket();

  const { token, role, profile } = get();
  if (token) await finishedWithin(PREFERENCES_LIMIT_MS, () => hooks.flushPreferences(token));
  hooks.selectPreferenceAccount(null);
  if (role === 'driver') await finished(hooks.markVerificationDue);
  await finishedWithin(DISMISSAL_LIMIT_MS, hooks.dismissNotifications); // the next step may post one that stays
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

/** What the account was about to send: photos, also of identity papers, and a new phone number or e-mail address. */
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
 * Deletes the account on the server, then signs out. Refused by the server, nothing changes. The answer may come when the
 * session has ended by itself, and somebody else signs in: it concerns the deleted account only.
 */
export const deleteAccount = (store: AuthStoreAccess) => async (): Promise<void> => {
  const { token, profile } = store.get();
  if (!token || !profile) return;
  const isSignedIn = () => store.get().profile?.id === profile.id;
  await deleteOnServer(token, isSignedIn);
  await forgetAccount(profile, isSignedIn);
  if (isSignedIn()) await signOut(store)({ force: true });
  await finished(() => hooks.deletePositions(profile.id)); // new ones come until the session ends
};

/** Settles once the account is gone. Where the answer leaves that open, the account itself tells while it is signed in. */
async function deleteOnServer(token: string, isSignedIn: () => boolean): Promise<void> {
  const { signal } = new AbortController(); // nothing aborts it: what was sent can be carried out
  try {
    await runNetworkAction(signal, () => authService.deleteAccount(token, signal));
  } catch (error) {
    if (!isSignedIn() || !actionWriteMayHaveCommitted(signal) || isRefusal(error)) throw error;
    const account = await authService.accountState();
    if (account === 'exists') markActionConnectionFailure(error); // nothing is left to confirm
    if (account !== 'gone') throw error;
  }
}

/** A 401 or 404 may answer the second request after a first one whose answer was lost. */
const isRefusal = (error: unknown) => wasRefused(error) && ![401, 404].includes(answerStatus(error) ?? 0);

/** Removes what the phone keeps of a deleted account, and nothing of who has come since. */
async function forgetAccount(profile: UserProfile, isSignedIn: () => boolean): Promise<void> {
  const { id, role, phone } = profile;
  const forgetPhone = async () => {
    const isOwn = isSignedIn() || (await getRememberedPhone(role)) === phone; // a social sign-in has none to compare
    if (isOwn) await clearRememberedPhone(role);
  };
  const steps = [forgetPhone, () => hooks.deletePlaces(id), () => hooks.forgetRegistration(profile)];
  await Promise.all(steps.map(finished));
}

/** Whether the step succeeded in time. None of them may keep anybody signed in. */
const finishedWithin = (ms: number, step: () => Promise<unknown>): Promise<boolean> =>
  resolveWithin(finished(step), ms, false);

/** The same for steps that only store something: the storage ends by itself. */
async function finished(step: () => Promise<unknown>): Promise<boolean> {
  try {
    await step();
    return true;
  } catch {
    return false;
  }
}
