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
import { type DossierForm, refusedPhotosLeft } from '../rules/dossierFormFields';
import type { FormMessages } from './dossierFormMessages';
import { useDossierSending } from './useDossierSending';

const SEND_FAILURE = 'Chưa gửi được hồ sơ.';

interface Options {
  view: DriverOnboardingView;
  onSubmitted(view: DriverOnboardingView): void;
  onReloaded(view: DriverOnboardingView): void;
}

/** Sends a section or a field, after the driver has proved a new e-mail address and heard of refused photos that go again. */
export function useSectionSending(store: StoreApi<DossierForm>, messages: FormMessages, options: Options) {
  const emails = useEmailChangeVerification();
  const [toldRefusals] = useState(() => new Set<string>()); // by their fingerprints
  const { scope, section } = store.getState();
  const { busy, isSending, hasOpenSubmission, send } = useDossierSending(store, sectionRules, messages, {
    ...options,
    failure: SEND_FAILURE,
    section: scope === 'section' ? section : undefined,
  });

  /** Tells once of refused photos that the driver may have overlooked. False when there is nothing to tell. */
  const showPhotosLeft = (): boolean => {
    const refused = refusedPhotosLeft(shownDossierForm(store.getState()));
    const left = refused.filter(({ fingerprint }) => !toldRefusals.has(fingerprint));
    if (left.length === 0) return false;
    for (const { fingerprint } of left) toldRefusals.add(fingerprint);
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
      if (!hasOpenSubmission) return; // an earlier send is still unanswered: find out about that one first
    }
    if (!hasOpenSubmission && showPhotosLeft()) return;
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
