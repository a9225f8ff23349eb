import type { DossierField } from '../fields/dossierRecords';

/** The field as a screen shows it. If a change was refused, that is the approved value, which is still in use. */
export function driverDossierDisplayedField(field: DossierField): DossierField {
  if (field.status !== 'REJECTED' || !field.hasApprovedValue) return field;
  return {
    ...field,
    value: field.approvedValue ?? null,
    imageUrls: field.approvedImageUrls,
    minImages: field.approvedMinImages ?? field.minImages,
    maxImages: field.approvedMaxImages ?? field.maxImages,
    expiresAt: field.approvedExpiresAt ?? null,
    declaredExpiresAt: field.approvedExpiresAt ?? null,
  };
}
