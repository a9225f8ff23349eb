import type { FieldErrors } from '@/core/text/validators';
import { localCalendarDate } from '@/ui/pickers/calendarDates';
import type { DossierChange, DossierField } from '../fields/dossierRecords';
import { DRIVER_IDENTITY_BUNDLE_KEYS, isDriverIdentityBundleField } from '../fields/fieldKeys';
import { driverDossierDisplayedField } from './displayedField';
import { CARD_PHOTO_KEYS } from './dossierFormEdits';
import {
  type DossierForm,
  editableFormField,
  formSubmissionKeys,
  hasIdentityTax,
  hasNewIdNumber,
  isIdentityFirstEntry,
  shownFormFields,
} from './dossierFormFields';
import { draftChanges, driverDossierValidationError } from './draftCorrections';
import { driverDossierDraftErrors } from './draftValidation';
import { canEditDriverProfileField } from './fieldEditPolicy';

/**
 * What keeps these fields from being sent. A section has to be complete, but for what the driver may not change: that never
 * stops a send.
 */
export function validateDossierForm(form: DossierForm, keys: readonly string[]): FieldErrors {
  const identityTax = mustMatchIdentityTax(form, keys);
  const isComplete = form.scope === 'section' && !hasIdentityTax(form);
  const isJudged = ({ key }: DossierField) => {
    if (isComplete || keys.includes(key)) return true;
    return identityTax && (isDriverIdentityBundleField(key) || (key === 'address' && isIdentityFirstEntry(form)));
  };
  const judged = shownFormFields(form).filter((field) => canEditDriverProfileField(field) && isJudged(field));
  const errors = driverDossierDraftErrors(
    judged.map((field) => (keys.includes(field.key) ? field : driverDossierDisplayedField(field))),
    form.draft,
    localCalendarDate(),
    { identityTax, allFields: form.view.fields },
  );
  delete errors.personalTaxCode; // it follows the number, and can only be put right there
  // A slip in the number takes the stored photos of the card away, and its correction brings them back.
  if (errors.idNumber) for (const key of CARD_PHOTO_KEYS) delete errors[key];
  return errors;
}

function mustMatchIdentityTax(form: DossierForm, keys: readonly string[]): boolean {
  const number = hasIdentityTax(form) && editableFormField(form, 'idNumber');
  if (!number) return false;
  const isOpen = isIdentityFirstEntry(form) || Boolean(number.identityBundlePending);
  return hasNewIdNumber(form) || (isOpen && keys.some(isDriverIdentityBundleField));
}

/** What a press sends; photos of the phone by their files. Throws `driverDossierValidationError` when it is not fit to. */
export function dossierFormChanges(form: DossierForm): DossierChange[] {
  const shown = shownFormFields(form);
  const isNumberNew = hasNewIdNumber(form);
  const addedProof = shown.slice(form.fields.length); // for who is not the owner any more
  const keys = new Set([...formSubmissionKeys(form), ...addedProof.map((field) => field.key)]);
  if (isNumberNew) for (const key of DRIVER_IDENTITY_BUNDLE_KEYS) keys.add(key);

  const errors = validateDossierForm(form, [...keys]);
  if (Object.keys(errors).length) throw driverDossierValidationError(errors);

  const sent = shown.filter((field) => keys.has(field.key));
  const changes = draftChanges(sent, form.draft);
  const taxCode = isNumberNew && sent.find((field) => field.key === 'personalTaxCode');
  if (taxCode && !changes.some((change) => change.fieldKey === taxCode.key)) {
    changes.push({ fieldKey: taxCode.key, fingerprint: taxCode.fingerprint, value: form.draft.values.personalTaxCode });
  }
  return changes;
}
