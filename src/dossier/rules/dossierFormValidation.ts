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
 * The errors that prevent sending these fields. A section must be complete, except for fields that the driver may not
 * change.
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
  delete errors.personalTaxCode; // it follows the number, and can only be corrected there
  // A typing error in the number removes the stored photos of the card, and its correction brings them back. So their
  // absence is not an error.
  const hadPhotos = (key: string) => form.initial.photos[key]?.some((slot) => slot.value);
  if (errors.idNumber) for (const key of CARD_PHOTO_KEYS.filter(hadPhotos)) delete errors[key];
  return errors;
}

function mustMatchIdentityTax(form: DossierForm, keys: readonly string[]): boolean {
  const number = hasIdentityTax(form) && editableFormField(form, 'idNumber');
  if (!number) return false;
  const isOpen = isIdentityFirstEntry(form) || Boolean(number.identityBundlePending);
  return hasNewIdNumber(form) || (isOpen && keys.some(isDriverIdentityBundleField));
}

/**
 * The changes to send. New photos are named by their files on the phone. Throws `driverDossierValidationError` if there
 * are errors.
 */
export function dossierFormChanges(form: DossierForm): DossierChange[] {
  const shown = shownFormFields(form);
  const isNumberNew = hasNewIdNumber(form);
  const addedProof = shown.slice(form.fields.length); // for a driver who is no longer the owner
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
