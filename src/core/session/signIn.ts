/*
 * Runs the operations of the sign-in screens against the auth store: phone check, one-time code,
 * PIN reset and login. Each takes the store first and returns the function that does the work. The
 * first three go through runOperation and mostly turn failures into null, while login handles its
 * own state, because a sign-out or another session may overtake it while the server answers. It
 * compares the session revision from before the request with the current one to decide whether its
 * result still counts.
 */
import { CanceledError, isAxiosError, isCancel } from 'axios';
import { type ApiErrorBody, extractApiError, isOutcomeUnknown } from '../api/apiErrors';
import { steadyNow } from '../clock/steadyNow';
import type { UserRole } from '../config/appVariant';
import { DRIVER_PRIVACY_POLICY_VERSION } from '../config/legalRevisions';
import { accessError, accessMessageKind } from '../diagnostics/accessClassifiers';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { abortable } from '../network/abortable';
import { authService, type PhoneCheckResult } from '../signIn/authService';
import type { OtpRequestResult } from '../signIn/otpRequests';
import { isInvalidOtpError } from '../signIn/otpTexts';
import { normalizeLoginErrorMessage } from '../signIn/signInTexts';
import { acceptFreshAppSession } from './acceptSession';
import { hasAcceptedDriverPrivacy } from './driverPrivacyAcceptance';
import { ACCOUNT_LOCKED_MESSAGE, isAccountLockedError } from './forcedSignOut';
import { isBusyOrAborted, runOperation } from './runOperation';
import { getAuthSessionRevision, isSignOutInProgress } from './sessionRevision';
import type { AuthState, AuthStoreAccess } from './sessionTypes';

const NO_LOCK = { loginLockedUntil: null, loginLockScope: null } satisfies Partial<AuthState>;

export const checkPhone =
  (store: AuthStoreAccess) =>
  (phone: string, role: UserRole): Promise<PhoneCheckResult | null> =>
    runOperation(store, 'Không kiểm tra được số điện thoại.', () => authService.checkPhone(phone, role)).catch(
      () => null,
    );

export const requestOtp =
  (store: AuthStoreAccess) =>
  async (phone: string, purpose: string, role: UserRole, signal?: AbortSignal): Promise<OtpRequestResult | null> => {
    // Null is also returned when nothing was sent, so null alone does not prove that the request
    // failed.
    if (isBusyOrAborted(store, signal)) return null;
    const request = () => abortable(authService.requestOtp(phone, purpose, role, signal), signal);
    return runOperation(store, 'Không gửi được OTP.', request).catch(() => null);
  };

/** Null if the request failed, with the text in `error`. Throws for a wrong or expired code: the screen marks its field. */
export const resetPassword =
  (store: AuthStoreAccess) =>
  async (body: Parameters<typeof authService.resetPassword>[0], signal?: AbortSignal): Promise<unknown> => {
    if (isBusyOrAborted(store, signal)) return null;
    // The scope includes the role: resetting the PIN of "rider:0901234567" leaves a lock of
    // "driver:0901234567" in place.
    const endLock = () => {
      const isLocked = store.get().loginLockScope === `${body.role}:${body.phone}`;
      if (isLocked) store.set(NO_LOCK); // the lock was for wrong tries of the former PIN
    };
    const reset = async () => {
      const answer = await authService.resetPassword(body, signal);
      endLock();
      return answer;
    };
    // A wrong code leaves the lock as it is, because the PIN was not changed.
    return runOperation(store, 'Không đặt lại được mật khẩu.', reset).catch((error) => {
      if (isInvalidOtpError(error)) throw error;
      if (isOutcomeUnknown(error)) endLock(); // the new PIN may be saved; if not, the server locks again
      return null;
    });
  };

/** True if the user is signed in. If false, the store has the reason, unless another sign-in or a sign-out came first. */
export const login =
  (store: AuthStoreAccess) =>
  async (phone: string, pin: string, role: UserRole, signal = new AbortController().signal): Promise<boolean> => {
    const { get, set } = store;
    // Checked before the request, after it and on failure, as either condition can become true
    // during an await.
    const isOvertaken = () => get().token !== null || isSignOutInProgress();
    if (isBusyOrAborted(store, signal) || isOvertaken()) return false;

    // Must be read before the request, or a change made while it runs would go unnoticed.
    const revision = getAuthSessionRevision();
    // Tells a save made by this login from one made by something else.
    let accepting = false;
    set({ loading: true, error: null, loginOtpRequired: false });
    accessDiag('AD04', 'login_start', { role });
    try {
      const session = await authService.login(phone, pin, role, signal);
      accessDiag('AD04', 'login_api_done', { role });
      // The revision also reveals a sign-out that began and ended during the request, when the
      // token is null again and no sign-out is running. Throwing here keeps the late session from
      // being stored.
      if (signal.aborted || isOvertaken() || getAuthSessionRevision() !== revision) throw new CanceledError();
      accepting = true;
      await acceptFreshAppSession(store, session, role, signal);
    } catch (error) {
      const savesSince = getAuthSessionRevision() - revision;
      // Example: login starts at revision 4. If storing its session raises it to 5 and then fails,
      // the failure is still ours; a rise to 5 before accepting began came from elsewhere.
      const isOurs = savesSince === 0 || (accepting && savesSince === 1); // accepting the session saves it once
      // Leaves the store alone, since its loading and error now belong to the other operation; a
      // sign-out resets loading itself when it ends.
      if (isOvertaken() || !isOurs) return false;
      const refusal = loginRefusal(error, `${role}:${phone}`);
      set({ loading: false, ...refusal });
      accessDiag('AD04', 'login_failed', { ...accessError(error), messageKind: accessMessageKind(refusal.error) });
      return false;
    }
    if (isSignOutInProgress()) return false; // a listener of the store has refused the session at once
    set(NO_LOCK);
    accessDiag('AD04', 'auth_state_committed', { role });
    // Not awaited, so a slow server does not delay the sign-in.
    void reportDriverPrivacy(role);
    return true;
  };

/**
 * Turns a failed login into store fields. A cancelled login gives no error text, and a failure
 * without a valid lock time clears any earlier lock.
 */
function loginRefusal(error: unknown, scope: string): Partial<AuthState> {
  const response = isAxiosError<ApiErrorBody | undefined>(error) ? error.response : undefined;
  const body = response?.data;
  const text = isAccountLockedError(error)
    ? ACCOUNT_LOCKED_MESSAGE
    : extractApiError(error, 'Đăng nhập không thành công.');
  const lockedForSec = body?.lockedForSec;
  // The body comes from the server unchecked: a missing, non-numeric, infinite, zero or negative
  // value counts as no lock. With 30, the lock ends 30,000 ms after steadyNow().
  const isLocked = typeof lockedForSec === 'number' && Number.isFinite(lockedForSec) && lockedForSec > 0;
  return {
    error: isCancel(error) ? null : normalizeLoginErrorMessage(text, response?.status, body?.applicationStatus),
    loginOtpRequired: body?.code === 'LOGIN_OTP_REQUIRED',
    ...(isLocked ? { loginLockedUntil: steadyNow() + lockedForSec * 1000, loginLockScope: scope } : NO_LOCK),
  };
}

/** At each sign-in: tells the server that the driver has accepted the privacy policy on this phone. Never fails. */
export async function reportDriverPrivacy(role: UserRole): Promise<void> {
  // A failed read of the acceptance counts as not accepted, so nothing is reported that the phone
  // cannot confirm.
  if (role !== 'driver' || !(await hasAcceptedDriverPrivacy().catch(() => false))) return;
  await authService.acceptDriverPrivacy(DRIVER_PRIVACY_POLICY_VERSION).catch(() => {});
}
