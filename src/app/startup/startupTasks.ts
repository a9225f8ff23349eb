import { hooks } from '@/core/hooks';
import { useAuthStore } from '@/core/session/authStore';
import { loadPendingVerifications } from './usePendingVerifications';

/** Starts all that begins with the app, none waiting for another. Settles once the first screen may be drawn. */
export async function runStartupTasks(): Promise<void> {
  const restored = Promise.allSettled([useAuthStore.getState().hydrate(), hooks.restoreLastPosition()]);
  void loadPendingVerifications();
  for (const task of [hooks.loadVehicleCatalog, hooks.loadMapStyle, hooks.cleanUpTripAudio]) task().catch(() => {});
  await restored;
}
