import { Unconfirmed } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { hooks, type RelayOfferActions } from '@/core/hooks';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import {
  clearLastNotificationResponse,
  dismissNotification,
  lastNotificationResponse,
  type NotificationResponse,
} from '@/platform/notifications';
import { acceptAndConfirm } from '@/rides/service/acceptRide';
import { readNotificationData } from '../store/notificationData';
import { openNotificationDestination } from './notificationNavigation';

const handled = new Set<string>(); // the tap that started the app comes twice

/** Handles a tap, then clears it on the phone, which would otherwise deliver it again. */
export async function consumeNotificationResponse(response: NotificationResponse): Promise<void> {
  await handleRelayResponse(response).catch(() => {});
  const last = await lastNotificationResponse().catch(() => null);
  const isSame = last?.notification.id === response.notification.id && last.action === response.action;
  if (isSame) await clearLastNotificationResponse().catch(() => {});
}

/**
 * A tap opens what the notification is about. The buttons of a relay offer accept or skip the offer; in an app without
 * relay offers they act like a tap.
 */
export async function handleRelayResponse({ notification, action }: NotificationResponse): Promise<void> {
  if (handled.has(notification.id)) return;
  const data = readNotificationData(notification.data);
  const { relayOffer } = hooks;
  if (data.type !== 'RELAY_OFFER' || action === 'default' || !relayOffer) {
    handled.add(notification.id);
    openNotificationDestination(data);
    return;
  }

  const { rideId, offerId } = data;
  if (!rideId || !offerId || (action !== 'relay_accept' && action !== 'relay_skip')) return;
  handled.add(notification.id);
  const { token, profile } = useAuthStore.getState();
  if (!token || profile?.role !== 'driver' || isSignOutInProgress()) return;

  const isSameSession = captureApiAuthSession();
  const isCurrent = () => !isSignOutInProgress() && isSameSession();
  try {
    if (action === 'relay_accept') {
      await acceptAndConfirm(rideId, offerId, profile.id, isCurrent);
      if (isCurrent()) await relayOffer.restoreRide().catch(() => {}); // even if this fails, the ride has been accepted
    } else {
      await relayOffer.skip(rideId, offerId);
      if (isCurrent()) relayOffer.clear(rideId);
    }
  } catch (error) {
    if (isCurrent()) explain(error, relayOffer, isCurrent);
  } finally {
    await dismissNotification(notification.id).catch(() => {});
  }
}

/** Shows an alert in the app, which the button has opened. */
function explain(error: unknown, { restoreRide, sync }: RelayOfferActions, isCurrent: () => boolean): void {
  if (error instanceof Unconfirmed) {
    void showQueuedAlert('Chưa xác nhận', error.message, { isCurrent });
    restoreRide().catch(() => {});
  } else {
    const text = 'Lời mời có thể đã hết hạn hoặc được tài xế khác nhận.';
    void showQueuedAlert('Chuyến không còn khả dụng', text, { isCurrent });
    sync().catch(() => {});
  }
}
