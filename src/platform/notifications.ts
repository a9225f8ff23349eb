import * as Notifications from 'expo-notifications';
import { permissionAnswer } from './permissionAnswer';
import { isRideActivity } from './rideActivityId';
import type { PermissionAnswer, Unsubscribe } from './types';

export interface DeviceNotification {
  id: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
}

export interface NotificationResponse {
  notification: DeviceNotification;
  /** `default` for a tap on the notification itself, otherwise the id of the pressed button. */
  action: 'default' | string;
}

export interface Channel {
  id: string;
  name: string;
  description?: string;
  importance: 'max' | 'default';
  vibration?: number[];
  sound: boolean;
  publicOnLockScreen?: boolean;
}

export interface NewNotification {
  id?: string; // Replaces a notification with the same id.
  title: string;
  body: string;
  data?: Record<string, unknown>;
  channel?: string;
  silent?: boolean;
}

export async function notificationPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await Notifications.getPermissionsAsync());
}

export async function requestNotificationPermission(): Promise<PermissionAnswer> {
  return permissionAnswer(await Notifications.requestPermissionsAsync());
}

/** The phone's token for this build's push project. Rejects if the build has none. */
export async function pushToken(projectId: string): Promise<string> {
  if (!projectId) throw new Error('This build has no push project.');
  const token: Notifications.DevicePushToken = await Notifications.getDevicePushTokenAsync();
  if (typeof token.data !== 'string') throw new Error('The push token is no text.');
  return token.data;
}

/**
 * Makes the present token invalid, so that no more pushes arrive; the next `pushToken` returns a new one. Needs a
 * connection, but no session.
 */
export async function releasePushToken(): Promise<void> {
  await Notifications.unregisterForNotificationsAsync();
}

/** Only the texts can be changed later: Android keeps importance, sound and vibration, or what the user has chosen. */
export async function setChannel(channel: Channel): Promise<void> {
  const { AndroidImportance, AndroidNotificationVisibility } = Notifications;
  await Notifications.setNotificationChannelAsync(channel.id, {
    name: channel.name,
    description: channel.description ?? null,
    importance: channel.importance === 'max' ? AndroidImportance.MAX : AndroidImportance.DEFAULT,
    ...(!channel.sound && { sound: null }), // If `sound` is left out, the channel gets the phone's default sound.
    enableVibrate: Boolean(channel.vibration),
    ...(channel.vibration && { vibrationPattern: channel.vibration }),
    ...(channel.publicOnLockScreen && { lockscreenVisibility: AndroidNotificationVisibility.PUBLIC }),
  });
}

/** Defines the buttons of a notification. Each of them opens the app. */
export async function setCategory(id: string, actions: { id: string; title: string }[]): Promise<void> {
  await Notifications.setNotificationCategoryAsync(
    id,
    actions.map((action) => ({
      identifier: action.id,
      buttonTitle: action.title,
      options: { opensAppToForeground: true },
    })),
  );
}

/** Decides whether a notification is shown while the app is open. It never has a sound or a badge then. */
export function decideForeground(show: (notification: DeviceNotification) => boolean): void {
  Notifications.setNotificationHandler({
    handleNotification: async ({ request }) => {
      if (request.identifier.startsWith(COPY)) return { ...LISTED, shouldShowBanner: true, shouldPlaySound: true };
      if (isRideActivity(request.identifier)) return LISTED;
      if (!show(toNotification(request)) || (await popUpSilently(request))) return HIDDEN;
      return { ...LISTED, shouldShowBanner: true };
    },
  });
}

const HIDDEN = { shouldShowBanner: false, shouldShowList: false, shouldPlaySound: false, shouldSetBadge: false };
const LISTED = { ...HIDDEN, shouldShowList: true };

const COPY = 'silent-copy:';
const SILENT_CHANNEL: Channel = {
  id: 'open-app',
  name: 'Khi đang mở ứng dụng',
  description: 'Hiện trên màn hình mà không có âm thanh',
  importance: 'max',
  sound: false,
};

/**
 * Android shows a banner without a sound only if the notification's channel has no sound, and the channel of a push
 * cannot be changed. So a copy on such a channel replaces the push. The copy needs `shouldPlaySound`, but plays the
 * channel's sound: none. Returns false if the push itself is to be shown.
 */
async function popUpSilently({ identifier, content, trigger }: Notifications.NotificationRequest): Promise<boolean> {
  if (!trigger || !('type' in trigger) || trigger.type !== 'push') return false;
  try {
    const { notification, data } = trigger.remoteMessage ?? {};
    const own = await Notifications.getNotificationChannelAsync(notification?.channelId ?? data?.channelId ?? '');
    // Neither the user nor we want a banner for this channel.
    if (own && own.importance < Notifications.AndroidImportance.HIGH) return false;

    const { title, body, categoryIdentifier } = content;
    await setChannel(SILENT_CHANNEL);
    await Notifications.scheduleNotificationAsync({
      identifier: COPY + identifier,
      content: {
        title,
        body,
        data: content.data,
        ...(categoryIdentifier && { categoryIdentifier }), // Brings the buttons.
        sound: false,
        vibrate: [0], // With neither sound nor vibration, Android would not show a banner.
      },
      trigger: { channelId: SILENT_CHANNEL.id },
    });
    return true;
  } catch {
    return false;
  }
}

export async function postNotification(notification: NewNotification): Promise<string> {
  const { id, title, body, data, channel, silent } = notification;
  return Notifications.scheduleNotificationAsync({
    ...(id && { identifier: id }),
    content: { title, body, ...(data && { data }), sound: !silent },
    trigger: channel ? { channelId: channel } : null,
  });
}

/** Cancels a notification that has not been shown yet. */
export async function cancelNotification(id: string): Promise<void> {
  await Notifications.cancelScheduledNotificationAsync(id);
}

/** Removes a notification that is already shown. */
export async function dismissNotification(id: string): Promise<void> {
  await Notifications.dismissNotificationAsync(id);
}

export async function shownNotifications(): Promise<DeviceNotification[]> {
  const shown = await Notifications.getPresentedNotificationsAsync();
  return shown
    .filter(({ request }) => !isRideActivity(request.identifier))
    .map(({ request }) => toNotification(request));
}

/** The tap that started the app is reported here and by `lastNotificationResponse`, so handle each id only once. */
export function onNotificationResponse(listener: (response: NotificationResponse) => void): Unsubscribe {
  const subscription = Notifications.addNotificationResponseReceivedListener((event) => {
    const response = toResponse(event);
    if (response) listener(response);
  });
  return () => subscription.remove();
}

export async function lastNotificationResponse(): Promise<NotificationResponse | null> {
  const last = await Notifications.getLastNotificationResponseAsync();
  return last && toResponse(last);
}

export async function clearLastNotificationResponse(): Promise<void> {
  await Notifications.clearLastNotificationResponseAsync();
}

/** Null for the ride's notification: a tap on it only opens the app. */
function toResponse({
  notification,
  actionIdentifier,
}: Notifications.NotificationResponse): NotificationResponse | null {
  if (isRideActivity(notification.request.identifier)) return null;
  const isTap = actionIdentifier === Notifications.DEFAULT_ACTION_IDENTIFIER;
  return { notification: toNotification(notification.request), action: isTap ? 'default' : actionIdentifier };
}

function toNotification({ identifier, content }: Notifications.NotificationRequest): DeviceNotification {
  return { id: identifier, title: content.title ?? '', body: content.body ?? '', data: content.data ?? {} };
}
