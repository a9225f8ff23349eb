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
  /** `default` for a tap on the notification itself, else the id of the pressed button. */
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
  id?: string; // the same id replaces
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

/** The token of the push project that the build was made for; rejects in builds without one. */
export async function pushToken(projectId: string): Promise<string> {
  if (!projectId) throw new Error('This build has no push project.');
  const token: Notifications.DevicePushToken = await Notifications.getDevicePushTokenAsync();
  if (typeof token.data !== 'string') throw new Error('The push token is no text.');
  return token.data;
}

/** Pushes to the phone's token reach it no more; the next `pushToken` is a new one. Needs a connection, but no session. */
export async function releasePushToken(): Promise<void> {
  await Notifications.unregisterForNotificationsAsync();
}

/** Importance, sound and vibration stay as first declared or as the user set them; the texts follow each call. */
export async function setChannel(channel: Channel): Promise<void> {
  const { AndroidImportance, AndroidNotificationVisibility } = Notifications;
  await Notifications.setNotificationChannelAsync(channel.id, {
    name: channel.name,
    description: channel.description ?? null,
    importance: channel.importance === 'max' ? AndroidImportance.MAX : AndroidImportance.DEFAULT,
    ...(!channel.sound && { sound: null }), // without a word on it, the channel has the phone's own sound
    enableVibrate: Boolean(channel.vibration),
    ...(channel.vibration && { vibrationPattern: channel.vibration }),
    ...(channel.publicOnLockScreen && { lockscreenVisibility: AndroidNotificationVisibility.PUBLIC }),
  });
}

/** Buttons of a notification; each of them opens the app. */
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

/** Whether a notification that arrives while the app is open is shown. Never with a sound or a badge. */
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
 * Android shows no banner for a notification that is kept silent, only for one on a channel without a sound, and a push
 * stays on the channel it came with. So a copy on such a channel takes its place, and `shouldPlaySound` lets the copy have
 * the sound of its channel: none. False where the push itself is to be shown.
 */
async function popUpSilently({ identifier, content, trigger }: Notifications.NotificationRequest): Promise<boolean> {
  if (!trigger || !('type' in trigger) || trigger.type !== 'push') return false;
  try {
    const { notification, data } = trigger.remoteMessage ?? {};
    const own = await Notifications.getNotificationChannelAsync(notification?.channelId ?? data?.channelId ?? '');
    if (own && own.importance < Notifications.AndroidImportance.HIGH) return false; // the user or we want no banner of these

    const { title, body, categoryIdentifier } = content;
    await setChannel(SILENT_CHANNEL);
    await Notifications.scheduleNotificationAsync({
      identifier: COPY + identifier,
      content: {
        title,
        body,
        data: content.data,
        ...(categoryIdentifier && { categoryIdentifier }), // its buttons
        sound: false,
        vibrate: [0], // with neither sound nor vibration Android would keep it silent again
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

/** Takes back a notification that was not shown yet. */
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

/** The tap that launched the app comes here and as the last response: handle each id once. */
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

/** A tap on the ride activity simply opens the app. */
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
