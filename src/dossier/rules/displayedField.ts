import type { DossierField } from '../fields/dossierRecords';

/** The field as a screen shows it: a refused proposal does not hide the approved value that is still in use. */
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
