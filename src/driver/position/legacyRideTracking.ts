import { backgroundUpdatesRunning, stopBackgroundUpdates } from '@/platform/backgroundTasks';

/** The task in which an earlier version of the app recorded rides. */
const LEGACY_TASK = 'kivra-active-ride-location';

/** An update of the app leaves that task running, so this stops it. Never fails. */
export async function stopLegacyActiveRideTracking(): Promise<void> {
  try {
    if (await backgroundUpdatesRunning(LEGACY_TASK)) await stopBackgroundUpdates(LEGACY_TASK);
  } catch {
    // The next start of the app tries again.
  }
}
