// Field keys, and the sets of them that the rules of the dossier use.
import type { DriverVehicleCategory } from './dossierRecords';

/** The socket event after a change of the dossier. */
export const DRIVER_ONBOARDING_UPDATED_EVENT = 'driver:onboardingUpdated';

export const DRIVER_BADGE_DOCUMENT_KEY = 'contractVehicleBadge';
export const DRIVER_INSPECTION_DOCUMENT_KEY = 'vehicleInspectionCert';

/** The compulsory civil liability insurance of each kind of vehicle. */
export const DRIVER_INSURANCE_DOCUMENT_KEYS = {
  bike: 'bikeCompulsoryCivilLiabilityInsurance',
  car: 'compulsoryCivilLiabilityInsurance',
} as const satisfies Record<DriverVehicleCategory, string>;

export const DRIVER_INSURANCE_DOCUMENT_LABELS: Record<DriverInsuranceDocumentKey, string> = {
  bikeCompulsoryCivilLiabilityInsurance: 'Bảo hiểm TNDS',
  compulsoryCivilLiabilityInsurance: 'Bảo hiểm TNDS',
};

type DriverInsuranceDocumentKey = (typeof DRIVER_INSURANCE_DOCUMENT_KEYS)[DriverVehicleCategory];

export const isDriverInsuranceDocumentKey = (documentKey: string): documentKey is DriverInsuranceDocumentKey =>
  Object.hasOwn(DRIVER_INSURANCE_DOCUMENT_LABELS, documentKey);

/** The account that a driver is paid to: reviewed together with the photo of its QR code. */
export const DRIVER_BANK_IDENTITY_REVIEW_KEYS = ['bankName', 'bankAccount', 'bankAccountHolder'] as const;
export const DRIVER_BANK_QR_REVIEW_KEY = 'document:bankAccountQr';
export const DRIVER_BANK_NAME_MAX_LENGTH = 120;
export const DRIVER_BANK_HOLDER_MAX_LENGTH = 255;

const BANK_REVIEW_KEYS: readonly string[] = [...DRIVER_BANK_IDENTITY_REVIEW_KEYS, DRIVER_BANK_QR_REVIEW_KEY];
export const isDriverBankReviewKey = (key: string): boolean => BANK_REVIEW_KEYS.includes(key);

/** The fields of the emergency contact. Older dossiers also have a relationship. */
export const DRIVER_CONTACT_KEYS = ['emergencyName', 'emergencyPhone'] as const;

export const isDriverContactKey = (key: string): boolean => (DRIVER_CONTACT_KEYS as readonly string[]).includes(key);

/** An identity number changes together with the photos of its card and the tax code. */
export const DRIVER_IDENTITY_BUNDLE_KEYS: readonly string[] = [
  'idNumber',
  'document:cccdFront',
  'document:cccdBack',
  'personalTaxCode',
];
export const isDriverIdentityBundleField = (key: string): boolean => DRIVER_IDENTITY_BUNDLE_KEYS.includes(key);

/** Retired fields. They are never shown, counted or changed, even if the dossier has them. */
export const DRIVER_REMOVED_REGISTRATION_KEYS: readonly string[] = [
  'emergencyRelationship',
  'transportContractDate',
  'driverLicenseNumber',
  'document:coopContractStickerFront',
  'document:coopContractStickerRear',
];

/** The retired fields, and the tax code, which follows the identity number. */
export const DRIVER_RETIRED_SELF_SERVICE_KEYS: readonly string[] = [
  'personalTaxCode',
  ...DRIVER_REMOVED_REGISTRATION_KEYS,
];

/** Fields that may be missing or refused without preventing the driver from working. */
export const DRIVER_NON_BLOCKING_REVIEW_KEYS: readonly string[] = [
  ...DRIVER_RETIRED_SELF_SERVICE_KEYS,
  'email',
  'emergencyName',
  'emergencyPhone',
  'temporaryAddress',
  'document:healthCert',
  'document:criminalRecord',
];

/** Fields that are filled in at the registration, before the driver sees the dossier. */
export const DRIVER_BASIC_REGISTRATION_REVIEW_KEYS: readonly string[] = [
  'phone',
  'operatingProvince',
  'fuelType',
  'seatCount',
  'bikeVehicleClass',
  'fullName',
  'email',
  'idNumber',
  'dateOfBirth',
  'gender',
  'emergencyName',
  'emergencyPhone',
  'emergencyRelationship',
];
