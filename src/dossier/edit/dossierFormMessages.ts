import { createStore } from 'zustand';
import { REVIEW_MOVED_ON } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { changedFormKeys, type DossierForm, shownFormFields } from '../rules/dossierFormFields';
import { validateDossierForm } from '../rules/dossierFormValidation';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';

export interface DossierFormMessages {
  /** For a popup. */
  error: string | null;
  fieldErrors: FieldErrors;
  /** The field to bring into view; each request has a number of its own. */
  scrollRequest: { target: string; requestId: number } | null;
  /** Messages stand at the fields: each entry is checked from now on. */
  isChecking: boolean;
}

const NONE: DossierFormMessages = { error: null, fieldErrors: {}, scrollRequest: null, isChecking: false };

/** What a dossier form has to say to the driver. */
export function createFormMessages() {
  const store = createStore(() => NONE);

  return {
    store,
    clear: () => store.setState({ error: null, fieldErrors: {}, isChecking: false }),
    clearError: () => store.setState({ error: null }),

    /** A newer dossier has closed a field in which the driver had entered something. */
    showClosedEntry: () => store.setState({ error: REVIEW_MOVED_ON }),

    /** Messages for fields stand at them; where there is only one field, the popup says it. */
    showFailure(form: DossierForm, failure: unknown, fallback: string): void {
      const fieldErrors = driverDossierResponseErrors(failure, form.view.fields);
      if (!fieldErrors) {
        // What the form has said since the press, of a closed field, is the reason.
        store.setState(({ error }) => ({ error: extractFormError(failure, error ?? fallback) }));
        return;
      }
      store.setState({ error: formValidationMessage(fieldErrors) });

      const shown = shownFormFields(form);
      if (shown.length === 1) return;
      const target = shown.find(({ key }) => fieldErrors[key])?.key;
      const requestId = (store.getState().scrollRequest?.requestId ?? 0) + 1;
      store.setState({ fieldErrors, isChecking: true, ...(target && { scrollRequest: { target, requestId } }) });
    },

    /** After a change of the field `key`. */
    checkAgain(form: DossierForm, key: string): void {
      const { isChecking } = store.getState();
      const keys = [...changedFormKeys(form), key];
      store.setState({ error: null, ...(isChecking && { fieldErrors: validateDossierForm(form, keys) }) });
    },
  };
}
