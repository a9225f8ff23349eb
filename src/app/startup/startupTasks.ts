import { isRiderApp } from '@/core/config/appVariant';
import { askForUpdatesEarly } from '@/core/config/earlyUpdateCheck';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { hooks } from '@/core/hooks';
import { isSignedIn, useAuthStore } from '@/core/session/authStore';
import { askForOpenRideEarly } from '@/rides/store/openRide';
import { stackOf } from '../navigation/stacks';
import { loadPendingVerifications } from './usePendingVerifications';

/** Reads what the first screen needs: the session and the last position. Never fails. */
export async function restoreLastRun(): Promise<void> {
  void loadPendingVerifications();
  const session = useAuthStore.getState().hydrate().then(prepareFirstScreen);
  const position = restoreLastPosition();
  loadScreens().catch(() => {}); // whoever needs them loads them again
  await Promise.allSettled([session, position]);
}

/** The navigation, and the screens of somebody signed in: so are nearly all who open the app. */
const loadScreens = () => Promise.all([import('../navigation/RootNavigator'), stackOf(true).preload()]);

async function restoreLastPosition(): Promise<void> {
  accessDiag('AD01', 'location_cache_start');
  await hooks.restoreLastPosition();
  accessDiag('AD01', 'location_cache_done');
}

/** What the first screen waits for is on its way while the rest is still being read. */
function prepareFirstScreen(): Promise<void> {
  if (isSignedIn() && isRiderApp()) {
    askForUpdatesEarly(); // a driver's comes later, by vehicle
    askForOpenRideEarly();
  }
  return stackOf(isSignedIn()).preload();
}

/** What begins with the app but may come after its first screen; who needs it earlier asks for it. */
export function runStartupTasks(): void {
  const tasks = [
    hooks.loadVehicleCatalog,
    hooks.loadMapStyle,
    hooks.cleanUpTripAudio,
    cleanUpPhotos,
    presentNotifications,
  ];
  if (!isSignedIn()) tasks.push(hooks.finishPushRemoval); // else the registration sees to it
  for (const task of tasks) task().catch(() => {});
  void stackOf(!isSignedIn()).preload(); // where a sign-in or a sign-out leads
}

/** Identity papers are among them, also of somebody who gave up signing up. */
async function cleanUpPhotos(): Promise<void> {
  const { deleteEarlierPhotos } = await import('@/platform/photoFiles');
  const { forgetOldCameraDraft } = await import('@/core/screen/cameraDraft');
  await deleteEarlierPhotos();
  await forgetOldCameraDraft();
}

/** From now on the app decides which notifications are shown while it is open. */
async function presentNotifications(): Promise<void> {
  const { handleNotification } = await import('@/notifications/push/foregroundPresentation');
  const { decideForeground } = await import('@/platform/notifications');
  decideForeground(handleNotification);
}
