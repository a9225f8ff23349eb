// While a change is reviewed there are two versions of a field: the approved one, which stays in use, and the proposed one.
import { driverDossierDocumentKey, isDriverCooperativeField } from '../fields/dossierGroups';
import type { DossierField } from '../fields/dossierRecords';
import {
  DRIVER_BADGE_DOCUMENT_KEY,
  DRIVER_INSPECTION_DOCUMENT_KEY,
  isDriverIdentityBundleField,
  isDriverInsuranceDocumentKey,
} from '../fields/fieldKeys';
import { awaitsItsSet, isExpiredPaper, writtenDay } from '../fields/reviewLabels';
import { driverDossierDisplayedField } from '../rules/displayedField';
import { isDriverPersonalIdentityField } from '../rules/fieldEditPolicy';

/** Whether a page shows both: the version in use, and below it what the driver has proposed. */
export function hasTwoVersions(field: DossierField): boolean {
  if (isSettled(field)) return false;
  const { submitted, status, hasApprovedValue, ownershipChangePending } = field;
  if (isDocumentInUse(field) || field.licenseBundlePending || field.vehicleChangeSubmitted) return true;
  if (ownershipChangePending && hasApprovedValue) return true;
  const isWaiting = field.identityBundlePending || (submitted && status !== 'VERIFIED');
  return Boolean(isWaiting) && isDriverIdentityBundleField(field.key);
}

/** Whether the approved version is the same as the proposed one. */
const isSettled = (field: DossierField) =>
  field.status === 'VERIFIED' &&
  !awaitsItsSet(field) &&
  JSON.stringify(field.value) === JSON.stringify(field.approvedValue);

/** Whether the field has an approved document that drivers renew. It stays valid until the new one is approved. */
export const isDocumentInUse = (field: DossierField): boolean =>
  Boolean(field.hasApprovedValue) && (isExpiringDocument(field) || isDriverCooperativeField(field));

function isExpiringDocument(field: DossierField): boolean {
  const documentKey = driverDossierDocumentKey(field) ?? '';
  if (documentKey === 'licenseFront') return Boolean(field.licenseBundlePending);
  return (
    isDriverInsuranceDocumentKey(documentKey) ||
    documentKey === DRIVER_INSPECTION_DOCUMENT_KEY ||
    documentKey === DRIVER_BADGE_DOCUMENT_KEY
  );
}

/** Until when the shown document is valid, or since when it has expired. Null if it has no expiry day. */
export function expiryText(field: DossierField): string | null {
  const day = field.hasApprovedValue ? field.approvedExpiresAt : field.expiresAt;
  const isExpired = isExpiredPaper(field);
  if (!day || !(isExpired || isExpiringDocument(field))) return null;
  return `${isExpired ? 'Đã hết hạn' : 'Ngày hết hạn'}: ${writtenDay(day)}`;
}

/** Whether a name, birth date or gender is under review. Until that ends, the personal data show the approved one. */
export const isProposedIdentity = (field: DossierField): boolean =>
  isDriverPersonalIdentityField(field) && field.status === 'SUBMITTED' && Boolean(field.hasApprovedValue);

/**
 * The field in the version that its row shows. If the page shows two versions, this is the one in use. If not, the
 * personal data show the value in use, and a section the value under review.
 */
export function shownVersion(field: DossierField, isPersonal: boolean): DossierField {
  if (hasTwoVersions(field)) return versionInUse(field);
  if (!isPersonal) return field;
  const isUnprovenEmail = field.key === 'email' && field.status !== 'VERIFIED';
  return isUnprovenEmail || isProposedIdentity(field) ? versionInUse(field) : driverDossierDisplayedField(field);
}

const versionInUse = (field: DossierField): DossierField => ({
  ...field,
  value: (field.hasApprovedValue && field.approvedValue) || null,
  imageUrls: field.approvedImageUrls,
});
