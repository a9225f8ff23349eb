import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { profileReviewReturnAction, type ReviewEditorMode } from '@/account/review/profileReviewReturnAction';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverDossierError } from '@/core/screen/useOperationErrorPopup';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverOnboarding } from '../data/useDriverOnboarding';
import type { DriverOnboardingView } from '../fields/dossierRecords';

/** What the screens that edit the dossier have in common. */
export function useDossierEditor(mode: ReviewEditorMode) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const dossier = useDriverOnboarding();
  const { view, loading, refreshing, error, replace } = dossier;
  useDriverDossierError(loading || refreshing ? null : error, view?.applicationId);

  return {
    ...dossier,
    /** Props for the form, and for the page that replaces it. */
    navigationProps: {
      onBack: () => navigation.goBack(),
      onHelp: () => navigation.navigate('DriverProfileEditHelp', { section: 'dossier' }),
    },
    onSubmitted(saved: DriverOnboardingView) {
      replace(saved); // before leaving, so that the page below shows it at once
      navigation.dispatch((state) => profileReviewReturnAction(state, mode));
    },
  };
}

/**
 * The `key` of the form for one `subject` of the dossier. It changes with the account, the application and the subject,
 * but not with a renewed session. Null while the form may not open. Once open, the form stays open, even while its own
 * send is under review.
 */
export function useOpenFormKey(view: DriverOnboardingView | null, subject: string, mayOpen: boolean): string | null {
  const accountId = useAuthStore((state) => state.profile?.id);
  const formKey = `${accountId}:${view?.applicationId}:${subject}`;
  const [openKey, setOpenKey] = useState<string | null>(null);
  if (mayOpen && openKey !== formKey) setOpenKey(formKey);
  return mayOpen || openKey === formKey ? formKey : null;
}
