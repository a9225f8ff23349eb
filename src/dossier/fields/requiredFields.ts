import { DRIVER_COOPERATIVE_PHOTO_KEYS } from '@/core/text/driverRegistrationRules';
import type { DossierField, DossierValue } from './dossierRecords';
import { DRIVER_NON_BLOCKING_REVIEW_KEYS, DRIVER_REMOVED_REGISTRATION_KEYS, isDriverContactKey } from './fieldKeys';

const COOPERATIVE_PHOTO_KEYS = DRIVER_COOPERATIVE_PHOTO_KEYS.map((documentKey) => `document:${documentKey}`);

/** Whether something is given; for photos, whether there are enough. */
export function hasDriverReviewValue(field: DossierField, value: DossierValue = field.value): boolean {
  if (field.input === 'images') return Array.isArray(value) && value.filter(isFilled).length >= (field.minImages ?? 1);
  return typeof value === 'number' ? Number.isFinite(value) : typeof value === 'string' && isFilled(value);
}

const isFilled = (text: string) => text.trim() !== '';

/** Whether this field can prevent the driver from working. */
export function isBlockingDriverReviewField({ key, optional, submitted }: DossierField): boolean {
  if (optional && (!submitted || COOPERATIVE_PHOTO_KEYS.includes(key))) return false;
  return !DRIVER_NON_BLOCKING_REVIEW_KEYS.includes(key);
}

/** A required field without a value, and without an approved one that stays in use. */
export function isMissingRequiredDriverReviewField(field: DossierField): boolean {
  if (field.optional || !isBlockingDriverReviewField(field) || hasDriverReviewValue(field)) return false;
  const approved = { ...field, minImages: field.approvedMinImages ?? field.minImages };
  return !(field.hasApprovedValue && hasDriverReviewValue(approved, field.approvedValue ?? null));
}

/** The fields without the retired ones. The tax code is always required, even if an older dossier calls it optional. */
export const currentDriverRegistrationFields = (fields: readonly DossierField[]): DossierField[] =>
  fields
    .filter(({ key }) => !DRIVER_REMOVED_REGISTRATION_KEYS.includes(key))
    .map((field) => (field.key === 'personalTaxCode' && field.optional ? { ...field, optional: false } : field));

/** Whether the driver must fill in this field. If one field of the emergency contact has a text, both are required. */
export function driverProfileFieldRequired(field: DossierField, allFields: readonly DossierField[]): boolean {
  if (!field.optional || field.key === 'personalTaxCode') return true;
  return isDriverContactKey(field.key) && allFields.some(({ key, value }) => isDriverContactKey(key) && hasText(value));
}

const hasText = (value: DossierValue) => typeof value === 'string' && isFilled(value);
