import { CommonActions } from '@react-navigation/native';
import { isRouteThere, rootNavigationRef } from '@/core/screen/rootNavigation';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import type { NotificationData } from '../store/notificationData';
import { type NotificationDestination, notificationDestination } from '../store/notificationDestination';
import { inboxRoute, notificationRoute } from '../store/notificationRoute';

/** A tap that came before the signed-in screens were there, with its account. */
let pending: { account: string; data: NotificationData } | null = null;

/** Opens what a tapped notification is about, as soon as the signed-in screens are there. */
export function openNotificationDestination(data: NotificationData): void {
  pending = null;
  const session = useAuthStore.getState();
  const account = signedInAccount(session);
  if (account === null || isSignOutInProgress()) return;
  if (hasSignedInScreens()) openDestination(notificationDestination({ data }, session.role), data.peerName);
  else pending = { account, data };
}

/** Called at each change of the navigation. */
export function flushPendingNotificationDestination(): void {
  const account = signedInAccount(useAuthStore.getState());
  if (pending && pending.account === account) openNotificationDestination(pending.data);
  else pending = null;
}

export function forgetPendingNotificationDestination(): void {
  pending = null;
}

/** Opens a destination. If its screen is not there, opens the notifications tab. */
export function openDestination(destination: NotificationDestination, peerName?: string): void {
  const { role } = useAuthStore.getState();
  const routes = [notificationRoute(destination, role, peerName), inboxRoute(role, 'notifications')];
  const route = routes.find(isRouteThere);
  // With `pop`, the app goes back to the screen if it is already open below. A second one would follow the same ride,
  // or contain another home.
  if (route) rootNavigationRef.dispatch(CommonActions.navigate(route.name, route.params, { pop: true }));
}

/** Both apps have chats, and only for a signed-in user. */
const hasSignedInScreens = () => isRouteThere({ name: 'ChatThread' });
