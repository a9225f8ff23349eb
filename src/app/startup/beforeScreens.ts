import { deferAppAlertsDuringStartup } from '@/core/popups/queuedAlert';
import { registerFeatures } from '../registerFeatures';
import { restoreLastRun } from './startupTasks';
import { heedRefusedSessions } from './useSessionGuard';

// Loaded by the entry, ahead of all that draws: what the first screen waits for is asked for at once.
registerFeatures();
heedRefusedSessions();
export const releaseAlerts = deferAppAlertsDuringStartup();

let isRestored = false;
export const restoring = restoreLastRun().then(() => {
  isRestored = true;
});
export const isLastRunRestored = () => isRestored;
