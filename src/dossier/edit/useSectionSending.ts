import type { StoreApi } from 'zustand';
import {
  isEmailVerificationCancelled,
  useEmailChangeVerification,
} from '@/account/contactChange/useEmailChangeVerification';
import type { DossierChange, DriverOnboardingView } from '../fields/dossierRecords';
import { sectionRules, shownDossierForm } from '../rules/dossierForm';
import type { DossierForm } from '../rules/dossierFormFields';
import type { FormMessages } from './dossierFormMessages';
import { useDossierSending } from './useDossierSending';

const SEND_FAILURE = 'Chưa gửi được hồ sơ.';

interface Options {
  view: DriverOnboardingView;
  onSubmitted(view: DriverOnboardingView): void;
  onReloaded(view: DriverOnboardingView): void;
}

/** Sends a section or a field. Before that, the driver verifies a new e-mail address. */
export function useSectionSending(store: StoreApi<DossierForm>, messages: FormMessages, options: Options) {
  const emails = useEmailChangeVerification();
  const { scope, section } = store.getState();
  const { busy, isSending, hasOpenSubmission, send } = useDossierSending(store, sectionRules, messages, {
    ...options,
    failure: SEND_FAILURE,
    section: scope === 'section' ? section : undefined,
  });

  const save = async () => {
    messages.clearError();
    let email: DossierChange | undefined;
    try {
      const changes = sectionRules.changes(shownDossierForm(store.getState()));
      email = changes.find(({ fieldKey, value }) => fieldKey === 'email' && value);
    } catch (error) {
      messages.showFailure(error, SEND_FAILURE);
      if (!hasOpenSubmission) return; // if there is one, go on: the press finds out first whether it was saved
    }
    try {
      await send(email && (await emails.verifyEmail(String(email.value))));
    } catch (error) {
      if (!isEmailVerificationCancelled(error)) throw error;
    }
  };

  return { busy, isSending, hasOpenSubmission, save, emailVerification: emails.verification };
}
