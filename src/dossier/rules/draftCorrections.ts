import type { FieldErrors } from '@/core/text/validators';
import type { DossierDraft } from '../fields/dossierDraft';
import type { DossierChange, DossierField } from '../fields/dossierRecords';
import { dossierDraftValue, driverDossierDraftErrors, storedText } from './draftValidation';
import { canEditDriverProfileField } from './fieldEditPolicy';

/** The changes of a draft to send. Throws `driverDossierValidationError` if there are errors. */
export function driverDossierCorrections(
  fields: readonly DossierField[],
  draft: DossierDraft,
  today: string,
): DossierChange[] {
  const errors = driverDossierDraftErrors(fields.filter(isChangeable), draft, today);
  if (Object.keys(errors).length) throw driverDossierValidationError(errors);
  return draftChanges(fields, draft);
}

/** Changed fields, and refused ones even if unchanged. New photos are named by their files on the phone. */
export function draftChanges(fields: readonly DossierField[], draft: DossierDraft): DossierChange[] {
  return fields.filter(isChangeable).flatMap((field) => {
    const value = dossierDraftValue(field, draft);
    const isChanged = Array.isArray(value)
      ? JSON.stringify(value) !== JSON.stringify(field.value ?? [])
      : value !== storedText(field);
    const { key: fieldKey, fingerprint, status } = field;
    return isChanged || status === 'REJECTED' ? [{ fieldKey, fingerprint, value }] : [];
  });
}

const isChangeable = (field: DossierField) => field.key !== 'phone' && canEditDriverProfileField(field);

/** An error whose message is the first of `fieldErrors`. It carries all of them. */
export function driverDossierValidationError(fieldErrors: FieldErrors): Error & { fieldErrors: FieldErrors } {
  const message = Object.values(fieldErrors).find(Boolean) ?? 'Kiểm tra lại thông tin hồ sơ.';
  return Object.assign(new Error(message), { fieldErrors });
}
