import { useAuthStore } from '@/core/session/authStore';
import { useDriverOnboarding } from '../data/useDriverOnboarding';
import { useDriverPrivateProfile } from '../data/useDriverPrivateProfile';
import { usesDriverDossier } from './bankEditorAccess';

/**
 * Everything about the account that a driver is paid to: the one in use, the dossier, and the open request of a driver
 * without a dossier.
 */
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
    /** Includes the account in use. Null until it is read; empty if the driver has none yet. */
    privateProfile,
    /** A request on which an operator has not decided yet. */
    pending,
    loading: onboarding.loading || account.loading,
    refreshing: onboarding.refreshing || account.refreshing,
    error: onboarding.error ?? account.accountError ?? account.privateError ?? account.requestsError,
    refresh: () => Promise.all([onboarding.refresh(), account.refresh()]),
    refreshAccount: account.refresh,
    replaceDossier: replace,
  };
}
