import { apiClient } from '@/core/api/apiClient';
import { captureApiToken } from '@/core/api/apiToken';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { isLocalApp, isStagingApp } from '@/core/config/appVariant';
import { RIDE_QUALITY_CLIENT_VERSION } from '@/core/config/constants';
import { requestDevicePermission } from '@/core/permissions/devicePermission';
import { continueSystemPermissionAction, type PermissionActionScope } from '@/core/permissions/permissionAction';
import { showPermissionReminder } from '@/core/permissions/permissionReminder';
import { appInfo } from '@/platform/appInfo';
import { notificationPermission, pushToken, requestNotificationPermission } from '@/platform/notifications';
import type { PermissionAnswer } from '@/platform/types';
import { forgetPendingNotificationDestination } from './notificationNavigation';
import { ensureNativeNotificationsReady } from './pushSetup';
import { finishPushTokenRelease, giveUpPushToken } from './pushTokenRelease';

interface RegistrationOptions extends Partial<PermissionActionScope> {
  /** Asks for the permission, and offers the settings if the system does not ask any more. */
  remindWhenDisabled?: boolean;
}

interface Registration {
  reminds: boolean;
  end: AbortController;
  done: Promise<void>;
}

const PATH = '/notifications/push-token';
const REMOVAL_LIMIT_MS = 3_500;

/** Test builds have no push project. */
const isTestBuild = () => isStagingApp() || isLocalApp();

const never = () => false;
/** Whether the phone is registered with the present session token. A changed phone number brings a new one. */
let isRegistered = never;
/** The push token that the server may have, even if its answer was lost. */
let sentToken: string | null = null;
let running: Registration | null = null;
let session = 0; // raised at each sign-out

/**
 * Registers this phone for the account's push messages, once for each session token. Ends silently without the
 * permission, or if the caller has left. Throws if the phone or the server fails.
 */
export async function registerRelayPushNotifications(options: RegistrationOptions = {}): Promise<void> {
  const { signal, shouldContinue = () => true, remindWhenDisabled: reminds = false } = options;
  const begunIn = session;
  const isCurrent = () => begunIn === session && !signal?.aborted && shouldContinue();
  await ensureNativeNotificationsReady();

  while (isCurrent() && (reminds || !isRegistered())) {
    if (!running) return start(isCurrent, reminds, signal);
    const joined = running;
    await joined.done.catch(() => {}); // the caller that began it gets the error
    if (isRegistered() || !reminds || joined.reminds) return;
  }
}

function start(isCurrent: () => boolean, reminds: boolean, signal?: AbortSignal): Promise<void> {
  const end = new AbortController();
  const abort = () => end.abort();
  signal?.addEventListener('abort', abort);
  const done = register(() => !end.signal.aborted && isCurrent(), reminds, end.signal).finally(() => {
    signal?.removeEventListener('abort', abort);
    if (running === registration) running = null;
  });
  const registration = { reminds, end, done };
  running = registration;
  return done;
}

async function register(isCurrent: () => boolean, reminds: boolean, signal: AbortSignal): Promise<void> {
  if (isTestBuild()) return;
  if (!(await isPermitted(isCurrent, reminds, signal)) || !isCurrent() || isRegistered()) return;

  const { pushProjectId } = appInfo.settings;
  if (!pushProjectId) throw new Error('Bản cài đặt thiếu mã dự án thông báo, không đăng ký được.');
  // Tried again at once, because the first call may have joined an attempt of the sign-out that began offline.
  await finishPushTokenRelease().catch(finishPushTokenRelease);
  if (!isCurrent()) return;
  const token = await pushToken(pushProjectId);
  if (!isCurrent()) return;
  sentToken = token;
  const isSameToken = captureApiToken();
  const body = { token, platform: 'android', rideQualityVersion: RIDE_QUALITY_CLIENT_VERSION };
  await apiClient.put(PATH, body, { signal });
  if (isCurrent()) isRegistered = isSameToken;
}

async function isPermitted(isCurrent: () => boolean, reminds: boolean, signal: AbortSignal): Promise<boolean> {
  const granted = (status: PermissionAnswer['status']) => (status === 'granted' ? true : null);
  const read = async () => granted((await notificationPermission()).status);
  const permitted = await continueSystemPermissionAction({
    signal,
    shouldContinue: isCurrent,
    request: async () => (reminds ? granted(await resolvePushPermission(isCurrent)) : read()),
    read,
    ...(reminds && {
      remind: (onOpenSettings: () => void) =>
        showPermissionReminder(
          'notifications',
          'Hãy bật thông báo',
          'Bật thông báo để nhận cập nhật chuyến và tin nhắn.',
          isCurrent,
          { onOpenSettings, readPermission: notificationPermission },
        ),
    }),
  });
  return permitted === true;
}

/** The state of the permission, after the system's prompt if it can be shown. */
export async function resolvePushPermission(
  shouldContinue: () => boolean = () => true,
  automatic = false,
): Promise<PermissionAnswer['status']> {
  await ensureNativeNotificationsReady();
  const answer = await requestDevicePermission({
    key: 'notifications',
    read: notificationPermission,
    request: requestNotificationPermission,
    shouldContinue,
    automatic,
  });
  return answer?.status ?? 'undetermined';
}

/**
 * Called at sign-out, to end the push messages to this phone. If this run has sent no token, or the server does not
 * confirm the removal, the phone releases its token: the server may have it from an earlier run. Never throws.
 */
export async function unregisterRelayPushToken(): Promise<void> {
  forgetPendingNotificationDestination();
  session += 1;
  running?.end.abort();
  running = null;
  const token = sentToken;
  sentToken = null;
  isRegistered = never;
  if (isTestBuild()) return;
  if (!token || !(await isTakenOff(token))) await giveUpPushToken();
}

/** Whether the server has confirmed that it sends nothing to this token any more. */
function isTakenOff(token: string): Promise<boolean> {
  const options = { data: { token }, skipAuthSignOut: true, skipNetworkNotice: true };
  const remove = (signal: AbortSignal) => apiClient.delete(PATH, { ...options, signal });
  return requestWithDeadline(remove, REMOVAL_LIMIT_MS, undefined, { skipNetworkNotice: true }).then(
    () => true,
    () => false,
  );
}
