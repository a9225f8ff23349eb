import { driverFieldCancellationScope } from '../fields/dossierGroups';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import {
  DRIVER_CONTACT_KEYS,
  DRIVER_REMOVED_REGISTRATION_KEYS,
  isDriverBankReviewKey,
  isDriverContactKey,
} from '../fields/fieldKeys';

/** Once verified, these fields can only be changed if the server allows it (`editEnabled`). */
export const DRIVER_FIXED_PROFILE_KEYS: readonly string[] = [
  'fullName',
  'idNumber',
  'dateOfBirth',
  'gender',
  'personalTaxCode',
  'document:cccdFront',
  'document:cccdBack',
  'licensePlate',
  'vehicleBrand',
  'vehicleModel',
  'vehicleColor',
  'manufactureYear',
  'fuelType',
  'seatCount',
  'bikeVehicleClass',
  'vehicleDocumentStatus',
  'document:vehicleRegistrationCert',
  'document:vehicleUsageRights',
  'document:bankMortgageReceipt',
  'document:temporaryVehiclePaper',
  'document:carVehiclePhotos',
  'document:bikeVehiclePhotos',
  'document:coopContractStickerFront',
  'document:coopContractStickerRear',
  'document:criminalRecord',
];

const PERSONAL_IDENTITY_KEYS = ['fullName', 'dateOfBirth', 'gender'];
const KEYS_WITH_OWN_SCREEN = ['phone', 'email', 'personalTaxCode', 'vehicleDocumentStatus'];

export const isDriverFixedProfileKey = (key: string) => DRIVER_FIXED_PROFILE_KEYS.includes(key);
export const isDriverPortraitField = (field: DossierField) => field.key === 'document:portraitWaist';
export const isDriverPersonalIdentityField = ({ key }: Pick<DossierField, 'key'>) =>
  PERSONAL_IDENTITY_KEYS.includes(key);
/** Retired fields are never shown, whatever the dossier carries. */
export const isVisibleDriverProfileField = (field: DossierField) =>
  !DRIVER_REMOVED_REGISTRATION_KEYS.includes(field.key);

/** Whether the driver may change the field now. */
export function canEditDriverProfileField(field: DossierField): boolean {
  if (isDriverPortraitField(field) && isWaiting(field)) return false;
  if (field.key === 'phone') return true;
  const isFixed = field.status === 'VERIFIED' && isDriverFixedProfileKey(field.key);
  return field.editable && (!isFixed || field.editEnabled === true);
}

/** Whether the driver may open the field. This includes fields that wait for review, if the change can be withdrawn. */
export function canOpenDriverProfileField(field: DossierField): boolean {
  if (field.key === 'email' || canEditDriverProfileField(field)) return true;
  return field.status === 'SUBMITTED' && Boolean(field.cancelFieldKeys?.length) && !isDriverPortraitField(field);
}

/** Whether the field is empty and may be filled for the first time. */
export function canSupplementDriverProfileField(field: DossierField): boolean {
  const isEmpty = isBlankValue(field.value) && !(field.hasApprovedValue && !isBlankValue(field.approvedValue));
  return isEmpty && !isWaiting(field) && !field.cancelFieldKeys?.length && canEditDriverProfileField(field);
}

/** Whether the card with the personal details offers to change the field. */
export function canUpdateDriverPersonalField(field: DossierField): boolean {
  if (canSupplementDriverProfileField(field)) return true;
  if (!canEditDriverProfileField(field)) return false;
  if (field.status !== 'VERIFIED') return field.status === 'REJECTED';
  const isFreedIdentity = isDriverPersonalIdentityField(field) && field.editEnabled === true;
  return isFreedIdentity || isDriverContactKey(field.key);
}

/** The fields with `editable` as the app understands it. */
export function driverProfileFieldsWithEditPolicy(fields: readonly DossierField[]): DossierField[] {
  return fields.map((field) => {
    const editable = canEditDriverProfileField(field);
    return editable === field.editable ? field : { ...field, editable };
  });
}

/** The fields that are edited together in a popup; null when the field needs a screen of its own. */
export function driverProfilePopupFields(view: DriverOnboardingView, field: DossierField): DossierField[] | null {
  if (!isVisibleDriverProfileField(field) || !fitsPopup(field)) return null;

  if (field.status === 'SUBMITTED' && field.cancelFieldKeys?.length) {
    const scope = driverFieldCancellationScope(field.key);
    return popupWith(view, new Set(field.cancelFieldKeys.filter((key) => scope.includes(key))));
  }
  if (!isDriverContactKey(field.key)) return [field];
  return view.source === 'legacy' ? null : popupWith(view, new Set(DRIVER_CONTACT_KEYS));
}

/** Null unless the dossier has all of these fields and each fits into a popup. */
function popupWith(view: DriverOnboardingView, keys: ReadonlySet<string>): DossierField[] | null {
  const fields = view.fields.filter((field) => keys.has(field.key));
  return fields.length === keys.size && fields.every(fitsPopup) ? fields : null;
}

function fitsPopup({ key, input }: DossierField): boolean {
  const isLarge = input === 'images' || input === 'phone';
  return !isLarge && !KEYS_WITH_OWN_SCREEN.includes(key) && !isDriverBankReviewKey(key);
}

const isWaiting = (field: DossierField) => field.submitted && field.status === 'SUBMITTED';
function isBlankValue(value: DossierField['value'] | undefined): boolean {
  if (typeof value === 'string') return !value.trim();
  return Array.isArray(value) ? value.length === 0 : value == null;
}
