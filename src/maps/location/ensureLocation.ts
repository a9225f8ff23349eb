import type { UserRole } from '@/core/config/appVariant';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import type { LocationFix } from '@/core/geo/locationFix';
import { DRIVER_LOCATION_MAX_AGE_MS } from '@/core/geo/locationFreshness';
import { continueSystemPermissionAction, type PermissionActionScope } from '@/core/permissions/permissionAction';
import { showPermissionReminder } from '@/core/permissions/permissionReminder';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { openAppSettings, openLocationSettings } from '@/platform/links';
import { type CurrentLocationOptions, getCurrentCoords } from './currentLocation';
import {
  getLocationAccessState,
  getLocationBlockedReason,
  readForegroundPermission,
  readLocationServices,
  requestPrecisePosition,
} from './locationAccess';
import { readFreshFix, takeFix } from './platformFixes';

interface EnsureLocationOptions
  extends Partial<PermissionActionScope>,
    Pick<CurrentLocationOptions, 'preferFresh' | 'maxAgeMs' | 'allowSimulatorFallback' | 'automaticPermission'> {
  role?: UserRole;
  /** If location is switched off, or the system no longer shows its prompt, offer to open the settings. */
  openSettingsWhenBlocked?: boolean;
}

/** The phone's position. Asks for a missing permission. Null if the user declines or no position is found. */
export async function ensureCoreLocationPermission({
  role = 'rider',
  openSettingsWhenBlocked = false,
  signal,
  shouldContinue = () => true,
  ...search
}: EnsureLocationOptions = {}): Promise<LocationFix | null> {
  accessDiag('AD06', 'location_access_start', { role });
  try {
    const fix = await locateWithPermission(search, { signal, shouldContinue }, openSettingsWhenBlocked);
    accessDiag('AD06', 'location_access_done', { role, outcome: fix ? 'available' : 'unavailable' });
    return fix;
  } catch (error) {
    accessDiag('AD06', 'location_access_failed', { role });
    throw error;
  }
}

/** The same for a driver: a position of the last 30 seconds, or none. */
export function ensureDriverLocation(
  isCurrent: () => boolean = () => true,
  signal?: AbortSignal,
): Promise<LocationFix | null> {
  const search = { maxAgeMs: DRIVER_LOCATION_MAX_AGE_MS, allowSimulatorFallback: true };
  return locateWithPermission(search, { signal, shouldContinue: isCurrent }, true);
}

function locateWithPermission(
  search: CurrentLocationOptions,
  { signal, shouldContinue }: { signal?: AbortSignal; shouldContinue: () => boolean },
  withReminder: boolean,
): Promise<LocationFix | null> {
  const isCurrent = () => !signal?.aborted && shouldContinue();
  return continueSystemPermissionAction({
    signal,
    shouldContinue,
    request: () => getCurrentCoords({ ...search, requestPermission: true, shouldContinue: isCurrent }),
    read: () => getCurrentCoords({ ...search, shouldContinue: isCurrent }),
    remind: withReminder ? (onOpenSettings) => remindOfLocation(isCurrent, onOpenSettings) : undefined,
  });
}

const REMINDERS = {
  servicesOff: {
    title: 'Bật dịch vụ vị trí',
    message: 'Bật Dịch vụ định vị trong Cài đặt để sử dụng vị trí hiện tại.',
    openSettings: openLocationSettings,
  },
  blocked: {
    title: 'Cần quyền vị trí',
    message: 'Bật quyền vị trí trong Cài đặt để tiếp tục thao tác này.',
    openSettings: openAppSettings,
  },
  approximate: {
    title: 'Cần vị trí chính xác',
    message: 'Ứng dụng chỉ được xem vị trí gần đúng. Bật vị trí chính xác trong Cài đặt để tiếp tục thao tác này.',
    openSettings: openAppSettings,
  },
};

async function reminderOf(blockedBy: 'servicesOff' | 'blocked') {
  const isApproximate = blockedBy === 'blocked' && (await readForegroundPermission())?.isApproximate;
  return REMINDERS[isApproximate ? 'approximate' : blockedBy];
}

/**
 * Says why there is no position. For a press soon after a prompt or reminder was dismissed: for a while none is shown
 * again, so without this alert nothing would answer the press.
 */
export async function explainMissingLocation(
  blockedBy: 'servicesOff' | 'permissionDenied',
  isCurrent: () => boolean,
  onOpenSettings = () => {},
): Promise<void> {
  const { title, message, openSettings } = await reminderOf(blockedBy === 'servicesOff' ? blockedBy : 'blocked');
  const open = () => {
    onOpenSettings();
    openSettings().catch(() => {});
  };
  const buttons = [
    { text: 'Để sau', style: 'cancel' as const },
    { text: 'Mở Cài đặt', onPress: open },
  ];
  await showQueuedAlert(title, message, { buttons, cancelable: true, isCurrent });
}

/**
 * For a press that found no position good enough. If the user has allowed only approximate positions, the system offers
 * precise ones; if they decline, an alert says what is missing. True if the precise position may be read now.
 */
async function offerPrecisePosition(isCurrent: () => boolean): Promise<boolean> {
  const isApproximate = (await readForegroundPermission())?.isApproximate && (await readLocationServices());
  if (!isApproximate || !isCurrent()) return false;
  if (await requestPrecisePosition(isCurrent)) return true;
  await explainMissingLocation('permissionDenied', isCurrent);
  return false;
}

/** The precise position, if the rider allows it now. For a press that found only an approximate one. */
export async function locatePrecisely(isCurrent: () => boolean): Promise<LocationFix | null> {
  const fix = (await offerPrecisePosition(isCurrent)) ? await readFreshFix() : null;
  return fix && takeFix(fix); // replaces the approximate one in the app's memory
}

/**
 * For a press that found no position: helps the user to switch on or allow what is missing. `mayAsk` is false if
 * prompts and reminders were paused at the press; an alert then says what is missing. True if the position may be read
 * now.
 */
export async function helpToLocate(mayAsk: boolean, isCurrent: () => boolean): Promise<boolean> {
  const blockedBy = await getLocationBlockedReason();
  if (!isCurrent()) return false;
  if (!blockedBy) return offerPrecisePosition(isCurrent);
  const isGiven = await continueSystemPermissionAction({
    shouldContinue: isCurrent,
    request: async () => null, // the press has already asked for the permission
    read: async () => (await getLocationAccessState()) === 'granted' || null,
    async remind(onOpenSettings) {
      if (await remindOfLocation(isCurrent, onOpenSettings)) return true;
      if (mayAsk || !isCurrent()) return false;
      await explainMissingLocation(blockedBy, isCurrent, onOpenSettings);
      return true; // whichever button was pressed: `read` finds out whether the position is allowed by now
    },
  });
  return isGiven === true;
}

async function remindOfLocation(isCurrent: () => boolean, onOpenSettings: () => void): Promise<boolean> {
  const state = await getLocationAccessState();
  if (!isCurrent() || (state !== 'blocked' && state !== 'servicesOff')) return false;
  const { title, message, openSettings } = await reminderOf(state);

  /** The alert may have to wait behind other popups. It is not needed if the user has given the access by then. */
  const readPermission = async () => {
    const now = await getLocationAccessState();
    if (now === state) return { status: 'denied' as const };
    return now === 'granted' ? { status: now } : null;
  };
  return showPermissionReminder('location', title, message, isCurrent, {
    onOpenSettings,
    openSettings,
    readPermission,
  });
}
