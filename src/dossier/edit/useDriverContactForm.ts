import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { REVIEW_MOVED_ON } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { useAuthStore } from '@/core/session/authStore';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import type { DriverOnboardingView } from '../fields/dossierRecords';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';
import { type DriverContact, validateDriverContact } from '../rules/driverContact';
import {
  ContactWaitsError,
  changedContactKeys,
  checkedContactChanges,
  contactChanges,
  contactRefusals,
  isContactEntryClosed,
  lockedContactKeys,
  moveContactForm,
  shownContactForm,
  startContactForm,
} from '../rules/driverContactForm';
import type { FormEntries } from './dossierSending';
import { useDossierSending } from './useDossierSending';

const SEND_FAILURE = 'Chưa gửi được thông tin người liên hệ.';

interface Options {
  /** The dossier as the screen has it. */
  view: DriverOnboardingView;
  supplementOnly: boolean;
  onSubmitted: (view: DriverOnboardingView) => void;
  onReloaded: (view: DriverOnboardingView) => void;
}

/** An emergency contact from its entry until an operator may see it. Without any entry it is cleared. */
export function useDriverContactForm({ view, supplementOnly, onSubmitted, onReloaded }: Options) {
  const [store] = useState(() => createStore(() => startContactForm(view, supplementOnly)));
  const form = shownContactForm(useStore(store));
  const [error, setError] = useState<string | null>(null);
  const [fieldErrors, setFieldErrors] = useState<FieldErrors>({});

  const entries: FormEntries = {
    base: () => store.getState().view,
    moveOnto(read) {
      const before = store.getState();
      const next = moveContactForm(before, read);
      store.setState(next);
      const isEntryClosed = isContactEntryClosed(before, next);
      if (isEntryClosed) setError(REVIEW_MOVED_ON);
      return isEntryClosed;
    },
    changedKeys: () => changedContactKeys(shownContactForm(store.getState())),
    changes: () => checkedContactChanges(shownContactForm(store.getState()), registrationPhone()),
  };
  const sending = useDossierSending(entries, {
    view,
    failure: SEND_FAILURE,
    onReloaded,
    onSaved(saved) {
      setFieldErrors({});
      onSubmitted(saved);
    },
    onFailed(failure) {
      const refused = driverDossierResponseErrors(failure, store.getState().view.fields);
      if (refused) setFieldErrors(refused);
      if (refused) setError(formValidationMessage(refused));
      else if (failure instanceof ContactWaitsError) setError(failure.message);
      // What the form has said since the press, of a closed field, is the reason.
      else setError((said) => extractFormError(failure, said ?? SEND_FAILURE));
    },
  });

  const locked = lockedContactKeys(form);
  const { busy, isSending, hasOpenSubmission } = sending;
  const hasUnsent = hasOpenSubmission || contactChanges(form).length > 0;
  return {
    draft: form.draft,
    locked,
    busy: busy !== null,
    hasUnsent,
    hasDraftChanges: changedContactKeys(form).length > 0,
    error,
    clearError: () => setError(null),
    fieldErrors: { ...contactRefusals(form), ...fieldErrors },

    change(part: Partial<DriverContact>): void {
      if (isSending()) return;
      const { draft } = store.getState();
      const next = { ...draft, ...part };
      for (const key of locked) next[key] = draft[key];
      store.setState({ draft: next });
      setError(null);
      if (!Object.keys(fieldErrors).length) return;
      setFieldErrors(validateDriverContact(shownContactForm(store.getState()).draft, registrationPhone()));
    },
    async save(): Promise<void> {
      if (busy || !hasUnsent) return;
      setError(null);
      setFieldErrors({});
      await sending.send();
    },
  };
}

/** The contact must be somebody else. */
const registrationPhone = () => useAuthStore.getState().profile?.phone;
