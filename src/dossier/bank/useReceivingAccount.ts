import { useState } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverOnboarding } from '../data/useDriverOnboarding';
import { useDriverPrivateProfile } from '../data/useDriverPrivateProfile';
import { usesDriverDossier } from './bankEditorAccess';

/** All that tells of the account that a driver is paid to: the one in use, the dossier, or an open request without one. */
export function useReceivingAccount() {
  const onboarding = useDriverOnboarding(true);
  const account = useDriverPrivateProfile();
  const isPending = useAuthStore(({ profile }) => profile?.driverOnboardingPending);
  const { view, replace } = onboarding;
  const { driver, privateProfile, pending } = account;

  const loading = onboarding.loading || account.loading;
  const refreshing = onboarding.refreshing || account.refreshing;
  const error = onboarding.error ?? account.accountError ?? account.privateError ?? account.requestsError;
  const [hasFailed, setHasFailed] = useState(false);
  if (!loading && !refreshing && hasFailed !== (error !== null)) setHasFailed(error !== null);

  return {
    view,
    usesDossier: usesDriverDossier(isPending, driver, view),
    driver,
    /** The account in use is part of it; null when there is none yet. */
    privateProfile,
    /** A change that an operator has yet to decide on. */
    pending,
    loading,
    refreshing,
    error,
    /** The last complete reading has failed: what is known is not all. */
    hasFailed,
    refresh: () => Promise.all([onboarding.refresh(), account.refresh()]),
    refreshAccount: account.refresh,
    replaceDossier: replace,
  };
}
