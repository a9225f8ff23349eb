import { useState } from 'react';
import type { StoreApi } from 'zustand';
import {
  isEmailVerificationCancelled,
  useEmailChangeVerification,
} from '@/account/contactChange/useEmailChangeVerification';
import { formValidationMessage } from '@/core/text/validators';
import { driverOnboardingFieldLabel, refusalText } from '../data/onboardingLabels';
import type { DossierChange, DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { sectionRules, shownDossierForm } from '../rules/dossierForm';
import { type DossierForm, unchangedRefusedPhotos } from '../rules/dossierFormFields';
import type { FormMessages } from './dossierFormMessages';
import { useDossierSending } from './useDossierSending';

const SEND_FAILURE = 'Chưa gửi được hồ sơ.';

interface Options {
  view: DriverOnboardingView;
  onSubmitted(view: DriverOnboardingView): void;
  onReloaded(view: DriverOnboardingView): void;
}

/**
 * Sends a section or a field. Before that, the driver verifies a new e-mail address, and is told once of refused photos
 * that would be sent again unchanged.
 */
export function useSectionSending(store: StoreApi<DossierForm>, messages: FormMessages, options: Options) {
  const emails = useEmailChangeVerification();
  const [shownRefusals] = useState(() => new Set<string>()); // by their fingerprints
  const { scope, section } = store.getState();
  const { busy, isSending, hasOpenSubmission, send } = useDossierSending(store, sectionRules, messages, {
    ...options,
    failure: SEND_FAILURE,
    section: scope === 'section' ? section : undefined,
  });

  /** Tells the driver once of refused photos that they may have overlooked. Returns false if there are none. */
  const showRefusedPhotos = (): boolean => {
    const refused = unchangedRefusedPhotos(shownDossierForm(store.getState()));
    const left = refused.filter(({ fingerprint }) => !shownRefusals.has(fingerprint));
    if (left.length === 0) return false;
    for (const { fingerprint } of left) shownRefusals.add(fingerprint);
    messages.show(formValidationMessage(Object.fromEntries(left.map((field) => [field.key, refusalLine(field)]))));
    messages.scrollTo(left[0].key);
    return true;
  };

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
    if (!hasOpenSubmission && showRefusedPhotos()) return;
    try {
      await send(email && (await emails.verifyEmail(String(email.value))));
    } catch (error) {
      if (!isEmailVerificationCancelled(error)) throw error;
    }
  };

  return { busy, isSending, hasOpenSubmission, save, emailVerification: emails.verification };
}

const refusalLine = (field: DossierField) =>
  field.reason ? `${driverOnboardingFieldLabel(field)}: ${field.reason}` : refusalText(field);
