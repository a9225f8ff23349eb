import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { isDriverApp } from '@/core/config/appVariant';
import type { AppHooks } from '@/core/hooks';
import { logWarning } from '@/platform/log';

/** Loaded with the first need of it, and never in the rider's app. */
const loadDossier = async () =>
  process.env.EXPO_PUBLIC_APP_VARIANT !== 'rider' && isDriverApp() ? import('./data/dossierAccess') : null;

const warn = (error: unknown) => logWarning('dossier', 'Không giữ hoặc xoá được hồ sơ trên máy', error);

/** What others ask of the driver's dossier. */
export const dossierHooks = {
  driverDossier: {
    read: async (signal) => (await loadDossier())?.driverOnboardingService.getMine(signal) ?? null,

    resubmit: async (revision, changes, { emailVerificationProof, signal }) =>
      (await loadDossier())?.driverOnboardingService.resubmit(revision, changes, signal, emailVerificationProof) ??
      null,

    /** Whether it can be kept is no matter for whoever has changed it. */
    async store(accountId, token, dossier, isCurrent) {
      await loadDossier().then((access) => access?.keepDossier(accountId, token, dossier, isCurrent), warn);
    },
  },
} satisfies Partial<AppHooks>;

/** With the session go the identity papers, also those that an earlier run of the app has kept. */
export function registerDossierClearer(): void {
  registerAccountCacheClearer(() => {
    loadDossier().then((access) => access?.clearDriverOnboardingCache(), warn);
  });
}
