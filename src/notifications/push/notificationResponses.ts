import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import {
  clearLastNotificationResponse,
  dismissNotification,
  lastNotificationResponse,
  type NotificationResponse,
  postNotification,
} from '@/platform/notifications';
import { acceptAndConfirm, RideAcceptanceUnconfirmed } from '@/rides/service/acceptRide';
import { readNotificationData } from '../store/notificationData';
import { openNotificationDestination } from './notificationNavigation';

const handled = new Set<string>(); // the tap that started the app comes twice

/** Handles a tap, and keeps the phone from giving it out again at the next start. */
export async function consumeNotificationResponse(response: NotificationResponse): Promise<void> {
  await handleRelayResponse(response).catch(() => {});
  const last = await lastNotificationResponse().catch(() => null);
  const isSame = last?.notification.id === response.notification.id && last.action === response.action;
  if (isSame) await clearLastNotificationResponse().catch(() => {});
}

/** A tap opens the place of the notification; the buttons of a relay offer answer the offer. */
export async function handleRelayResponse({ notification, action }: NotificationResponse): Promise<void> {
  if (handled.has(notification.id)) return;
  const data = readNotificationData(notification.data);
  if (data.type !== 'RELAY_OFFER' || action === 'default') {
    handled.add(notification.id);
    openNotificationDestination(data);
    return;
  }

  const { rideId, offerId } = data;
  if (!rideId || !offerId || (action !== 'relay_accept' && action !== 'relay_skip')) return;
  handled.add(notification.id);
  const { token, profile } = useAuthStore.getState();
  if (!token || profile?.role !== 'driver' || isSignOutInProgress()) return;

  const isCurrent = () => !isSignOutInProgress() && useAuthStore.getState().token === token;
  try {
    if (action === 'relay_accept') await acceptRelay(rideId, offerId, profile.id, isCurrent);
    else await skipRelay(rideId, offerId, isCurrent);
  } catch (error) {
    if (isCurrent()) await explain(error);
  } finally {
    await dismissNotification(notification.id).catch(() => {});
  }
}

async function acceptRelay(rideId: string, offerId: string, driverId: string, isCurrent: () => boolean): Promise<void> {
  await acceptAndConfirm(rideId, offerId, driverId, isCurrent);
  if (isCurrent()) await hooks.relayOffer.restoreRide().catch(() => {}); // the ride is the driver's all the same
}

async function skipRelay(rideId: string, offerId: string, isCurrent: () => boolean): Promise<void> {
  await hooks.relayOffer.skip(rideId, offerId);
  if (isCurrent()) hooks.relayOffer.clear(rideId);
}

async function explain(error: unknown): Promise<void> {
  if (error instanceof RideAcceptanceUnconfirmed) {
    await showActionError('Chưa xác nhận', error.message);
    hooks.relayOffer.restoreRide().catch(() => {});
  } else {
    await showActionError('Chuyến không còn khả dụng', 'Lời mời có thể đã hết hạn hoặc được tài xế khác nhận.');
    hooks.relayOffer.sync().catch(() => {});
  }
}

/** Tells a driver who answered from outside the app. Never fails. */
export async function showActionError(title: string, message: string): Promise<void> {
  await postNotification({ title, body: message, silent: true }).catch(() => {});
}
