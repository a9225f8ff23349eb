import type { StoreApi } from 'zustand';
import {
  isEmailVerificationCancelled,
  useEmailChangeVerification,
} from '@/account/contactChange/useEmailChangeVerification';
import type { DossierChange, DriverOnboardingView } from '../fields/dossierRecords';
import { isFormEntryClosed, shownDossierForm, synchronizeDossier } from '../rules/dossierForm';
import { noteUploadedPhoto } from '../rules/dossierFormEdits';
import { changedFormKeys, type DossierForm } from '../rules/dossierFormFields';
import { dossierFormChanges } from '../rules/dossierFormValidation';
import type { createFormMessages } from './dossierFormMessages';
import type { FormEntries } from './dossierSending';
import { useDossierSending } from './useDossierSending';

const SEND_FAILURE = 'Chưa gửi được hồ sơ.';

interface Options {
  view: DriverOnboardingView;
  onSubmitted(view: DriverOnboardingView): void;
  onReloaded(view: DriverOnboardingView): void;
}

/** Sends a dossier form. */
export function useDossierFormActions(
  store: StoreApi<DossierForm>,
  messages: ReturnType<typeof createFormMessages>,
  { view, onSubmitted, onReloaded }: Options,
) {
  const emails = useEmailChangeVerification();
  const entries: FormEntries = {
    base: () => store.getState().view,
    moveOnto(read) {
      const before = store.getState();
      const next = synchronizeDossier(before, read);
      store.setState(next, true);
      const isEntryClosed = isFormEntryClosed(before, next);
      if (isEntryClosed) messages.showClosedEntry();
      return isEntryClosed;
    },
    changedKeys: () => changedFormKeys(shownDossierForm(store.getState())),
    changes: () => dossierFormChanges(shownDossierForm(store.getState())),
    noteUploaded: (file, path) => store.setState(noteUploadedPhoto(store.getState(), file, path), true),
    section: store.getState().scope === 'section' ? store.getState().section : undefined,
  };
  const sending = useDossierSending(entries, {
    view,
    failure: SEND_FAILURE,
    onReloaded,
    onSaved(saved) {
      messages.clear();
      onSubmitted(saved);
    },
    onFailed: (error) => messages.showFailure(store.getState(), error, SEND_FAILURE),
  });

  const save = async () => {
    messages.clearError();
    let email: DossierChange | undefined;
    try {
      email = entries.changes().find(({ fieldKey, value }) => fieldKey === 'email' && value);
    } catch (error) {
      messages.showFailure(store.getState(), error, SEND_FAILURE);
      if (!sending.hasOpenSubmission) return; // else it is settled first: it may have been all that there was to do
    }
    if (!sending.hasOpenSubmission && messages.showPhotosLeft(shownDossierForm(store.getState()))) return;
    try {
      await sending.send(email && (await emails.verifyEmail(String(email.value))));
    } catch (error) {
      if (!isEmailVerificationCancelled(error)) throw error;
    }
  };

  const { busy, isSending, hasOpenSubmission } = sending;
  return { busy, isSending, hasOpenSubmission, save, emailVerification: emails.verification };
}
