/*
 * Keeps notifications in memory for the browser, where tests send, list and tap them through test
 * events. Both `postNotification` and the `notification` event end in `arrive`, which puts a
 * notification into `shown` if the app is in the background or the rule from `decideForeground`
 * agrees. A tap takes it out of `shown`, stores it as `lastResponse` and then tells the listeners.
 * Channels, categories and cancelling do nothing here, and asking for a push token rejects.
 */
import { appState } from './appState';
import type { Channel, DeviceNotification, NewNotification, NotificationResponse } from './notifications';
import { onTestEvent, onTestReset, record, testSetting } from './testDevice';
import { readTestPermission, requestTestPermission } from './testPermission';
import type { Unsubscribe } from './types';

const shown = new Map<string, DeviceNotification>();
const listeners = new Set<(response: NotificationResponse) => void>();
let showsInForeground: (notification: DeviceNotification) => boolean = () => true;
// Undefined: the last response is the tap that started the app (`launchResponse`).
let lastResponse: NotificationResponse | null | undefined;
let posted = 0;

// `undefined` rather than null, so that the next test's `launchResponse` counts again. Listeners,
// the foreground rule and the counter outlive a reset.
onTestReset(() => {
  shown.clear();
  lastResponse = undefined;
});
onTestEvent('notification', arrive);
onTestEvent('shownNotifications', () => [...shown.values()]);
onTestEvent('notificationTap', ({ id, action = 'default' }) => {
  const notification = shown.get(id);
  if (!notification) throw new Error(`No notification "${id}" is shown.`);
  shown.delete(id);
  // Stored before the listeners run, so one that asks for the last response already gets this tap.
  lastResponse = { notification, action };
  // Goes through a copy, because a listener may add or remove listeners while it is called.
  for (const listener of [...listeners]) listener(lastResponse);
});

export const notificationPermission = () => readTestPermission('notificationPermission');
export const requestNotificationPermission = () => requestTestPermission('notificationPermission');

export async function pushToken(_projectId: string): Promise<string> {
  throw new Error('Browsers have no push token.');
}

export async function releasePushToken(): Promise<void> {}

export async function setChannel(_channel: Channel): Promise<void> {}
export async function setCategory(_id: string, _actions: { id: string; title: string }[]): Promise<void> {}

export function decideForeground(show: (notification: DeviceNotification) => boolean): void {
  showsInForeground = show;
}

/** Keeps the notification in a list that only tests see. */
export async function postNotification(notification: NewNotification): Promise<string> {
  posted += 1;
  // The counter also rises for notifications with their own id: if the first has one, the second
  // without gets `notification-2`.
  const { id = `notification-${posted}`, title, body, data = {} } = notification;
  record('postedNotifications', notification);
  arrive({ id, title, body, data });
  return id;
}

export async function cancelNotification(_id: string): Promise<void> {}

export async function dismissNotification(id: string): Promise<void> {
  shown.delete(id);
}

export async function shownNotifications(): Promise<DeviceNotification[]> {
  return [...shown.values()];
}

export function onNotificationResponse(listener: (response: NotificationResponse) => void): Unsubscribe {
  // A new function for each call, so a listener that is added twice is called twice, and each
  // unsubscribe removes only its own entry.
  const own = (response: NotificationResponse) => listener(response);
  listeners.add(own);
  return () => void listeners.delete(own);
}

export async function lastNotificationResponse(): Promise<NotificationResponse | null> {
  // Null means cleared and must stay null, so only `undefined` falls back to the launch tap.
  return lastResponse === undefined ? (testSetting('launchResponse') ?? null) : lastResponse;
}

export async function clearLastNotificationResponse(): Promise<void> {
  lastResponse = null;
}

function arrive(notification: DeviceNotification): boolean {
  const shows = appState() === 'background' || showsInForeground(notification);
  if (shows) shown.set(notification.id, notification);
  return shows;
}
