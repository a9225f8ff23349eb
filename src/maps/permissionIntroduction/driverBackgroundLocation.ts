/*
 * Gets a driver's permission to be located in the background, and tells later whether it is in
 * place. The request runs in a fixed order: explanation, privacy consent, stored agreement,
 * foreground permission, background permission. A step that fails or is refused ends it with
 * false. Because the account or the screen can change during an await, `isCurrent` is checked
 * again before the flow goes on to store or ask something. The preparation only reads what the
 * request has left behind.
 */
import { isDriverApp } from '@/core/config/appVariant';
import { isPermissionGranted, requestDevicePermission } from '@/core/permissions/devicePermission';
import { continueSystemPermissionAction } from '@/core/permissions/permissionAction';
import { recordPermissionPromptDismissal } from '@/core/permissions/promptCooldown';
import { queuePopup } from '@/core/popups/popupQueue';
import type { PopupSequence } from '@/core/popups/popupSequence';
import { useAuthStore } from '@/core/session/authStore';
import {
  acceptDriverBackgroundLocation,
  hasAcceptedDriverBackgroundLocation,
  hasAcceptedDriverTripPrivacy,
  hasConfirmedDriverPrivacy,
} from '@/core/session/driverPrivacyAcceptance';
import { backgroundLocationPermission, requestBackgroundLocationPermission } from '@/platform/location';
import { resolveWithin } from '@/platform/resolveWithin';
import type { PermissionAnswer } from '@/platform/types';
import { driverService } from '@/rides/service/driverService';
import { hasForegroundPermission, readForegroundPermission } from '../location/locationAccess';

const PRIVACY_LIMIT_MS = 5_000;
/**
 * Runs inside the privacy limit: of its 5 seconds, 1.5 remain for reading and storing the consent.
 */
const PROFILE_LIMIT_MS = 3_500;
const PERMISSION_LIMIT_MS = 1_500;

/**
 * Explains why trips are followed in the background, then asks the system for the permission. `ask` shows the
 * explanation and answers true (continue), false (later) or null (no answer). Without the driver's privacy consent, the
 * system is not asked.
 */
export async function requestDriverBackgroundLocation(
  shouldContinue: () => boolean,
  ask: (needsSettings: boolean) => Promise<boolean | null>,
  popupSequence: PopupSequence,
  signal: AbortSignal,
): Promise<boolean> {
  const isCurrent = () => !signal.aborted && shouldContinue();
  if (!isDriverApp() || !isCurrent()) return false;
  // Starts before the explanation is shown, so the server can answer while the driver reads. The
  // result is awaited only after they chose to continue; when the time is up it counts as no
  // consent.
  const privacyConfirmed = resolveWithin(confirmTripPrivacy(isCurrent, signal), PRIVACY_LIMIT_MS, false);
  const answers = await Promise.all([readForegroundPermission(), readBackgroundPermission()]);
  if (!isCurrent()) return false;

  const request = async () => {
    // One permission that can't be asked for again is enough for the settings hint. Null means an
    // interruption and leaves no trace, whereas false is the driver's "later" and is recorded.
    const wish = await queuePopup(() => (isCurrent() ? ask(answers.some(needsSettings)) : null), popupSequence);
    if (wish === null || !isCurrent()) return null;
    if (!wish) {
      await recordPermissionPromptDismissal('backgroundLocation');
      return null;
    }
    if (!(await privacyConfirmed) || !isCurrent()) return null;
    // False becomes null, so that a prompt without a grant isn't passed on as a final answer.
    // `read` uses the same two values, true and null.
    return (await askSystem(isCurrent, popupSequence)) || null;
  };
  const read = async () => isGranted(await readBackgroundPermission()) || null;
  const granted = await continueSystemPermissionAction({ signal, shouldContinue, request, read }).catch(() => null);
  return granted === true;
}

/** Whether trips may be followed in the background. Shows no prompt. */
export async function prepareDriverBackgroundLocation(
  shouldContinue: () => boolean = () => true,
  signal?: AbortSignal,
): Promise<boolean> {
  const isCurrent = () => !signal?.aborted && shouldContinue();
  if (!isDriverApp() || !isCurrent()) return false;
  // The system's permission alone is not enough: without the stored agreement, or if reading it
  // fails, the answer is false.
  if (!(await hasAcceptedDriverBackgroundLocation().catch(() => false)) || !isCurrent()) return false;
  return isGranted(await readBackgroundPermission()) && isCurrent();
}

/** Stores that the driver has agreed to the explanation, then asks the system. */
async function askSystem(isCurrent: () => boolean, popupSequence: PopupSequence): Promise<boolean> {
  const [isAccepted, before] = await Promise.all([hasAcceptedDriverBackgroundLocation(), readBackgroundPermission()]);
  if (!isCurrent()) return false;
  // Comes before the check of `before`, so the agreement is also stored when the system had
  // granted the permission earlier.
  if (!isAccepted) await acceptDriverBackgroundLocation();
  if (!isCurrent()) return false;
  if (isGranted(before)) return true;

  // The background permission builds on the foreground one. If that is refused, the second prompt
  // is not shown.
  const inForeground = await hasForegroundPermission(true, isCurrent, false, popupSequence);
  if (!inForeground || !isCurrent()) return false;
  const answer = await requestDevicePermission({
    key: 'backgroundLocation',
    read: backgroundLocationPermission,
    request: requestBackgroundLocationPermission,
    shouldContinue: isCurrent,
    popupSequence,
  });
  return isGranted(answer);
}

/** Whether the driver has given the privacy consent. Also asks the server: it may have been on another phone. */
async function confirmTripPrivacy(isCurrent: () => boolean, signal: AbortSignal): Promise<boolean> {
  // The phone's own record comes first, so the server is asked only when it has none.
  if (await hasAcceptedDriverTripPrivacy()) return isCurrent();
  const { token, role, syncProfile } = useAuthStore.getState();
  if (!token || role !== 'driver') return false;

  const driver = await resolveWithin(driverService.getMe({ silent: true, signal }), PROFILE_LIMIT_MS, null);
  if (!driver || !isCurrent() || !hasConfirmedDriverPrivacy(driver)) return false;
  const { id, privacyPolicyVersion, privacyPolicyAcceptedAt } = driver;
  // Another account may have signed in during the request. Its profile must not receive this
  // consent.
  if (id !== useAuthStore.getState().profile?.id) return false;
  await syncProfile({ id, role, privacyPolicyVersion, privacyPolicyAcceptedAt });
  // Reads the record again instead of assuming that the sync has stored the consent.
  return (await hasAcceptedDriverTripPrivacy()) && isCurrent();
}

const readBackgroundPermission = () => resolveWithin(backgroundLocationPermission(), PERMISSION_LIMIT_MS, null);
const isGranted = (answer: PermissionAnswer | null) => answer !== null && isPermissionGranted(answer);
/**
 * True only for a refusal that the system won't ask about again. Null, for a read that took too
 * long, counts neither as granted nor as a case for the settings.
 */
const needsSettings = (answer: PermissionAnswer | null) =>
  answer !== null && !isPermissionGranted(answer) && !answer.canAskAgain;
