import { readDriverOnboardingView } from '../fields/dossierReader';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { storeDriverOnboardingCache } from './dossierCache';

export { clearDriverOnboardingCache } from './dossierCache';
export { driverOnboardingService } from './driverOnboardingService';

/**
 * Stores a dossier that came with another answer. If it is unreadable, nothing is stored, and the next screen asks the
 * server.
 */
export function keepDossier(userId: string, token: string, dossier: unknown, isCurrent: () => boolean): void {
  let view: DriverOnboardingView;
  try {
    view = readDriverOnboardingView(dossier);
  } catch {
    return;
  }
  storeDriverOnboardingCache(userId, token, view, isCurrent, false).catch(() => {});
}
