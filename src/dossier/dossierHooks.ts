import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { isDriverApp } from '@/core/config/appVariant';
import type { AppHooks } from '@/core/hooks';
import { logWarning } from '@/platform/log';

/** Loads the dossier's code when it is first needed, but never in the rider's app. */
const loadDossier = async () =>
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider' && isDriverApp() ? import('./data/dossierAccess') : null;

const warn = (error: unknown) => logWarning('dossier', 'Không giữ hoặc xoá được hồ sơ trên máy', error);

/** What other features can do with the driver's dossier. */
export const dossierHooks = {
  driverDossier: {
    read: async (signal) => (await loadDossier())?.driverOnboardingService.getMine(signal) ?? null,

    resubmit: async (revision, changes, { emailVerificationProof, signal }) =>
      (await loadDossier())?.driverOnboardingService.resubmit(revision, changes, signal, emailVerificationProof) ??
      null,

    /** Never rejects: the caller has changed the dossier, and need not know if it cannot be stored. */
    async store(accountId, token, dossier, isCurrent) {
      await loadDossier().then((access) => access?.keepDossier(accountId, token, dossier, isCurrent), warn);
    },
  },
} satisfies Partial<AppHooks>;

/** When the session ends, the stored identity papers are deleted, even those of earlier runs of the app. */
export function registerDossierClearer(): void {
  registerAccountCacheClearer(() => {
    loadDossier().then((access) => access?.clearDriverOnboardingCache(), warn);
  });
}
