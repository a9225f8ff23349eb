import { readDriverOnboardingView } from '../fields/dossierReader';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { storeDriverOnboardingCache } from './dossierCache';

export { clearDriverOnboardingCache } from './dossierCache';
export { driverOnboardingService } from './driverOnboardingService';

/** Keeps a dossier that another answer brought along; one that cannot be read is read anew by the next screen. */
export function keepDossier(userId: string, token: string, dossier: unknown, isCurrent: () => boolean): void {
  let view: DriverOnboardingView;
  try {
    view = readDriverOnboardingView(dossier);
  } catch {
    return;
  }
  storeDriverOnboardingCache(userId, token, view, isCurrent, false).catch(() => {}); // nobody waits for the files
}
