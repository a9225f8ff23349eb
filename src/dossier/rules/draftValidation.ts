import type { FieldErrors } from '@/core/text/validators';
import { vietnamDateKey } from '@/core/text/vietnamDay';
import { calendarDateIso } from '@/ui/pickers/calendarDates';
import { dossierPhotoPolicy, driverDocumentPhotoCountError } from '../fields/documentPhotoPolicy';
import type { DossierDraft } from '../fields/dossierDraft';
import { driverDossierDocumentKey } from '../fields/dossierGroups';
import type { DossierField } from '../fields/dossierRecords';
import { driverReviewFieldError, driverReviewFieldsErrors, photosName } from './fieldValidation';

interface DraftCheck {
  /** The tax code must be the identity number, all twelve digits of it. */
  identityTax?: boolean;
  /** The whole dossier, for rules over several fields. */
  allFields?: readonly DossierField[];
}

/** The errors of these fields with the values of the draft. `today` is a day (YYYY-MM-DD). */
export function driverDossierDraftErrors(
  fields: readonly DossierField[],
  draft: DossierDraft,
  today: string,
  { identityTax = false, allFields = fields }: DraftCheck = {},
): FieldErrors {
  const judged = fields.map((field) => ({ field, filled: filledField(field, draft) }));
  const errors = driverReviewFieldsErrors(
    judged.filter(({ field }) => field.key !== 'dateOfBirth').map(({ filled }) => filled),
    {
      today,
      requireIdentityTax: identityTax,
      matchIdentityTax: identityTax,
      allFields: allFields.map((field) => filledField(field, draft)),
    },
  );
  for (const { field, filled } of judged) {
    const error = changeError(field, filled);
    if (error) errors[field.key] = error;
  }
  return errors;
}

/** Errors that depend on whether the value differs from the stored one. */
function changeError(field: DossierField, filled: DossierField): string | null {
  if (field.key === 'dateOfBirth') {
    // A driver who has passed the age limit since the registration is not refused.
    const checkAge = filled.value !== (field.value ?? '');
    return driverReviewFieldError(field, filled.value, { today: vietnamDateKey(), checkAge });
  }
  if (field.key === 'vehicleDocumentStatus') return driverReviewFieldError(field, filled.value);
  return Array.isArray(filled.value) && hasNewPhotos(field, filled.value) ? photoSetError(field, filled.value) : null;
}

function photoSetError(field: DossierField, photos: string[]): string | null {
  const { minImages, maxImages, slotLabels } = dossierPhotoPolicy(field);
  const isFixedSet = slotLabels && minImages === maxImages && !(field.optional && !photos.length);
  if (isFixedSet && photos.length < slotLabels.length) return `Bổ sung đủ ảnh ${photosName(field)}.`;
  const error = driverDocumentPhotoCountError(driverDossierDocumentKey(field) ?? '', photos);
  return error && `${field.label}: ${error}`;
}

/**
 * The field with its value from the draft. New photos follow the current limits for their number, stored ones those of
 * their time.
 */
function filledField(field: DossierField, draft: DossierDraft): DossierField {
  const value = dossierDraftValue(field, draft);
  if (!Array.isArray(value) || !hasNewPhotos(field, value)) return { ...field, value };
  const { minImages, maxImages } = dossierPhotoPolicy(field);
  return { ...field, value, minImages, maxImages };
}

/** What would be sent for the field: its photos in order, or its trimmed text, with days as YYYY-MM-DD. */
export function dossierDraftValue(field: DossierField, draft: DossierDraft): string | string[] {
  if (field.input === 'images') {
    const stored = Array.isArray(field.value) ? field.value : [];
    return draft.photos[field.key]?.map((slot) => slot.value).filter(Boolean) ?? stored;
  }
  const text = (draft.values[field.key] ?? storedText(field)).trim();
  return (field.input === 'date' && calendarDateIso(text)) || text;
}

export const storedText = ({ value }: DossierField): string => (Array.isArray(value) ? '' : String(value ?? ''));

const hasNewPhotos = (field: DossierField, photos: string[]) =>
  JSON.stringify(photos) !== JSON.stringify(field.value ?? []);

/** The tax code that an identity number gives; empty until it has all its digits. */
export function driverIdentityTaxCode(idNumber: unknown): string {
  const text = typeof idNumber === 'string' ? idNumber.trim() : '';
  return /^[0-9]{12}$/.test(text) ? text : '';
}

/** The draft with the tax code that its identity number gives. */
export function driverIdentityTaxDraft(draft: DossierDraft): DossierDraft {
  const personalTaxCode = driverIdentityTaxCode(draft.values.idNumber);
  return { ...draft, values: { ...draft.values, personalTaxCode } };
}
