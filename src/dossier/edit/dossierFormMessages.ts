import { createStore, type StoreApi } from 'zustand';
import { REVIEW_CHANGED_ELSEWHERE } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';
import { ContactWaitsError } from '../rules/driverContactForm';
import type { DossierEntry, FormRules } from '../rules/formRules';

interface DossierFormMessages {
  /** For a popup. */
  error: string | null;
  fieldErrors: FieldErrors;
  /** The field to bring into view; each request has a number of its own. */
  scrollRequest: { target: string; requestId: number } | null;
  /** Messages stand at the fields: each entry is checked from now on. */
  isChecking: boolean;
}

const NONE: DossierFormMessages = { error: null, fieldErrors: {}, scrollRequest: null, isChecking: false };

export type FormMessages = ReturnType<typeof createFormMessages>;

/** What a form of the dossier has to say to the driver. */
export function createFormMessages<Form extends DossierEntry>(form: StoreApi<Form>, rules: FormRules<Form>) {
  const store = createStore(() => NONE);
  const scrollTo = (target: string) => {
    const requestId = (store.getState().scrollRequest?.requestId ?? 0) + 1;
    store.setState({ scrollRequest: { target, requestId } });
  };

  return {
    store,
    scrollTo,
    clear: () => store.setState({ error: null, fieldErrors: {}, isChecking: false }),
    clearError: () => store.setState({ error: null }),
    show: (error: string) => store.setState({ error }),

    /** After an entry. `check` gets the messages that stand at the fields, and answers those that still hold. */
    checkAgain(check: (shown: FieldErrors) => FieldErrors): void {
      const { isChecking, fieldErrors } = store.getState();
      store.setState({ error: null, ...(isChecking && { fieldErrors: check(fieldErrors) }) });
    },

    /** A newer dossier has closed a field in which the driver had entered something. */
    showClosedEntry: () => store.setState({ error: REVIEW_CHANGED_ELSEWHERE, fieldErrors: {}, isChecking: false }),

    /** Messages for fields stand at them; where there is only one field, the popup says it. */
    showFailure(failure: unknown, fallback: string): void {
      const fieldErrors = driverDossierResponseErrors(failure, form.getState().view?.fields);
      if (!fieldErrors) {
        const said = store.getState().error; // since the press, of a closed field: that is the reason
        const isOwnText = failure instanceof ContactWaitsError;
        store.setState({ error: isOwnText ? failure.message : extractFormError(failure, said ?? fallback) });
        return;
      }
      store.setState({ error: formValidationMessage(fieldErrors) });

      const keys = rules.fieldKeys(form.getState());
      if (keys.length === 1) return;
      store.setState({ fieldErrors, isChecking: true });
      const target = keys.find((key) => fieldErrors[key]);
      if (target) scrollTo(target);
    },
  };
}
