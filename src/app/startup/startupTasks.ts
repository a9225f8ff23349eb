import { isRiderApp } from '@/core/config/appVariant';
import { askForUpdatesEarly } from '@/core/config/earlyUpdateCheck';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { hooks } from '@/core/hooks';
import { isSignedIn, useAuthStore } from '@/core/session/authStore';
import { askForOpenRideEarly } from '@/rides/store/openRide';
import { stackOf } from '../navigation/stacks';
import { loadPendingVerifications } from './usePendingVerifications';

/** Restores what the first screen needs: the session and the last position. Never fails. */
export async function restoreLastRun(): Promise<void> {
  void loadPendingVerifications();
  const session = useAuthStore.getState().hydrate().then(prepareFirstScreen);
  const position = restoreLastPosition();
  loadScreens().catch(() => {}); // If this fails, the screens are loaded again when they are needed.
  await Promise.allSettled([session, position]);
}

/** The navigation, and the screens for signed-in users: nearly everybody who opens the app is signed in. */
const loadScreens = () => Promise.all([import('../navigation/RootNavigator'), stackOf(true).preload()]);

async function restoreLastPosition(): Promise<void> {
  accessDiag('AD01', 'location_cache_start');
  await hooks.restoreLastPosition();
  accessDiag('AD01', 'location_cache_done');
}

/** Starts requests and imports that the first screen waits for, while the other data is still being read. */
function prepareFirstScreen(): Promise<void> {
  if (isSignedIn() && isRiderApp()) {
    askForUpdatesEarly(); // For drivers, the check comes later, because it depends on their vehicle.
    askForOpenRideEarly();
  }
  return stackOf(isSignedIn()).preload();
}

/** Tasks that can wait until the first screen is shown. Features that need a result earlier ask for it themselves. */
export function runStartupTasks(): void {
  const tasks = [
    hooks.loadVehicleCatalog,
    hooks.loadMapStyle,
    hooks.cleanUpTripAudio,
    cleanUpPhotos,
    presentNotifications,
  ];
  if (!isSignedIn()) tasks.push(hooks.finishPushRemoval); // For signed-in users, the push registration does this.
  for (const task of tasks) task().catch(() => {});
  void stackOf(!isSignedIn()).preload(); // The screens that a sign-in or sign-out leads to.
}

/** Deletes the photos of earlier runs. Identity papers can be among them, even if the registration was given up. */
async function cleanUpPhotos(): Promise<void> {
  const { deleteEarlierPhotos } = await import('@/platform/photoFiles');
  const { forgetOldCameraDraft } = await import('@/core/screen/cameraDraft');
  await deleteEarlierPhotos();
  await forgetOldCameraDraft();
}

/** From now on, the app decides which notifications are shown while it is open. */
async function presentNotifications(): Promise<void> {
  const { handleNotification } = await import('@/notifications/push/foregroundPresentation');
  const { decideForeground } = await import('@/platform/notifications');
  decideForeground(handleNotification);
}
