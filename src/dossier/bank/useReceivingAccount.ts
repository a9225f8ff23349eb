import { useAuthStore } from '@/core/session/authStore';
import { useDriverOnboarding } from '../data/useDriverOnboarding';
import { useDriverPrivateProfile } from '../data/useDriverPrivateProfile';
import { usesDriverDossier } from './bankEditorAccess';

/** All that tells of the account that a driver is paid to: the one in use, the dossier, or an open request without one. */
export function useReceivingAccount() {
  const onboarding = useDriverOnboarding();
  const account = useDriverPrivateProfile();
  const isPending = useAuthStore(({ profile }) => profile?.driverOnboardingPending);
  const { view, replace } = onboarding;
  const { driver, privateProfile, pending } = account;

  return {
    view,
    usesDossier: usesDriverDossier(isPending, driver, view),
    driver,
    /** The account in use is part of it; null when there is none yet. */
    privateProfile,
    /** A change that an operator has yet to decide on. */
    pending,
    loading: onboarding.loading || account.loading,
    refreshing: onboarding.refreshing || account.refreshing,
    error: onboarding.error ?? account.accountError ?? account.privateError ?? account.requestsError,
    refresh: () => Promise.all([onboarding.refresh(), account.refresh()]),
    refreshAccount: account.refresh,
    replaceDossier: replace,
  };
}
