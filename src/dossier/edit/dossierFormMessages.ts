import { createStore } from 'zustand';
import { REVIEW_MOVED_ON } from '@/account/review/profileUpdate';
import { extractFormError } from '@/core/api/apiErrors';
import { type FieldErrors, formValidationMessage } from '@/core/text/validators';
import { driverOnboardingFieldLabel, refusalText } from '../data/onboardingLabels';
import type { DossierField } from '../fields/dossierRecords';
import { changedFormKeys, type DossierForm, refusedPhotosLeft, shownFormFields } from '../rules/dossierFormFields';
import { validateDossierForm } from '../rules/dossierFormValidation';
import { driverDossierResponseErrors } from '../rules/dossierResponseErrors';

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

/** What a dossier form has to say to the driver. */
export function createFormMessages() {
  const store = createStore(() => NONE);
  const toldRefusals = new Set<string>(); // by their fingerprints
  const scrollTo = (target: string) => {
    const requestId = (store.getState().scrollRequest?.requestId ?? 0) + 1;
    store.setState({ scrollRequest: { target, requestId } });
  };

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
      store.setState({ fieldErrors, isChecking: true });
      const target = shown.find(({ key }) => fieldErrors[key]);
      if (target) scrollTo(target.key);
    },

    /** Tells once of refused photos that the driver may have overlooked. False when there is nothing to tell. */
    showPhotosLeft(form: DossierForm): boolean {
      const left = refusedPhotosLeft(form).filter(({ fingerprint }) => !toldRefusals.has(fingerprint));
      if (left.length === 0) return false;
      for (const { fingerprint } of left) toldRefusals.add(fingerprint);
      const lineOf = (field: DossierField) =>
        field.reason ? `${driverOnboardingFieldLabel(field)}: ${field.reason}` : refusalText(field);
      store.setState({ error: formValidationMessage(Object.fromEntries(left.map((one) => [one.key, lineOf(one)]))) });
      scrollTo(left[0].key);
      return true;
    },

    /** After a change of the field `key`. */
    checkAgain(form: DossierForm, key: string): void {
      const { isChecking } = store.getState();
      const keys = [...changedFormKeys(form), key];
      store.setState({ error: null, ...(isChecking && { fieldErrors: validateDossierForm(form, keys) }) });
    },
  };
}
