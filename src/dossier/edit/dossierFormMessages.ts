import { createStore, type StoreApi } from 'zustand';
import { REVIEW_CHANGED_ELSEWHERE } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';
import { ContactUnderReviewError } from '../rules/driverContactForm';
import type { DossierEntry, FormRules } from '../rules/formRules';

interface DossierFormMessages {
  /** Shown in a popup. */
  error: string | null;
  fieldErrors: FieldErrors;
  /** The field to scroll to. Each request has a new number. */
  scrollRequest: { target: string; requestId: number } | null;
  /** Errors are shown at the fields, so each entry is checked from now on. */
  isChecking: boolean;
}

const NONE: DossierFormMessages = { error: null, fieldErrors: {}, scrollRequest: null, isChecking: false };

export type FormMessages = ReturnType<typeof createFormMessages>;

/** The messages of a dossier form. */
export function createFormMessages<Form extends DossierEntry>(form: StoreApi<Form>, rules: FormRules<Form>) {
  const store = createStore(() => NONE);
  return {
    store,
    clear: () => store.setState({ error: null, fieldErrors: {}, isChecking: false }),
    clearError: () => store.setState({ error: null }),

    /**
     * Call this after an entry. `check` gets the errors that are shown at the fields, and returns those that still
     * apply.
     */
    checkAgain(check: (shown: FieldErrors) => FieldErrors): void {
      const { isChecking, fieldErrors } = store.getState();
      store.setState({ error: null, ...(isChecking && { fieldErrors: check(fieldErrors) }) });
    },

    /** Says that a newer dossier has closed a field with an entry. */
    showClosedEntry: () => store.setState({ error: REVIEW_CHANGED_ELSEWHERE, fieldErrors: {}, isChecking: false }),

    /** Errors of fields are shown at the fields. If the form has only one field, the popup is enough. */
    showFailure(failure: unknown, fallback: string): void {
      const fieldErrors = driverDossierResponseErrors(failure, form.getState().view?.fields);
      if (!fieldErrors) {
        const said = store.getState().error; // if set, a field was closed after the press: that is the reason
        const isOwnText = failure instanceof ContactUnderReviewError;
        store.setState({ error: isOwnText ? failure.message : extractFormError(failure, said ?? fallback) });
        return;
      }
      store.setState({ error: formValidationMessage(fieldErrors) });

      const keys = rules.fieldKeys(form.getState());
      if (keys.length === 1) return;
      store.setState({ fieldErrors, isChecking: true });
      const target = keys.find((key) => fieldErrors[key]);
      const requestId = (store.getState().scrollRequest?.requestId ?? 0) + 1;
      if (target) store.setState({ scrollRequest: { target, requestId } });
    },
  };
}
