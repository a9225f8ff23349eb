import type { DossierField } from './dossierRecords';
import { DRIVER_BANK_IDENTITY_REVIEW_KEYS, DRIVER_BANK_QR_REVIEW_KEY, isDriverBankReviewKey } from './fieldKeys';

/** The topics of a dossier, in the order in which they are shown. */
export const DRIVER_DOSSIER_GROUPS = [
  { id: 'personal', title: 'Thông tin đăng ký' },
  { id: 'portrait', title: 'Ảnh đại diện' },
  { id: 'identity', title: 'Căn cước' },
  { id: 'criminal', title: 'Lý lịch tư pháp' },
  { id: 'license', title: 'Bằng lái xe' },
  { id: 'vehicle', title: 'Thông tin xe' },
  { id: 'ownership', title: 'Đăng ký và quyền sử dụng xe' },
  { id: 'insurance', title: 'Bảo hiểm xe' },
  { id: 'inspection', title: 'Đăng kiểm xe' },
  { id: 'cooperative', title: 'Giấy tờ HTX' },
  { id: 'badge', title: 'Phù hiệu HTX' },
  { id: 'stickerFront', title: 'Tem xe hợp đồng phía trước' },
  { id: 'stickerRear', title: 'Tem xe hợp đồng phía sau' },
  { id: 'health', title: 'Giấy khám sức khỏe' },
  { id: 'tax', title: 'Mã số thuế' },
  { id: 'bank', title: 'Thông tin ngân hàng' },
  { id: 'additional', title: 'Thông tin bổ sung' },
] as const;

export type DriverDossierGroupId = (typeof DRIVER_DOSSIER_GROUPS)[number]['id'];

const DOCUMENTS: Partial<Record<DriverDossierGroupId, string[]>> = {
  portrait: ['portraitWaist'],
  identity: ['cccdFront', 'cccdBack'],
  license: ['licenseFront', 'licenseBack'],
  criminal: ['criminalRecord'],
  health: ['healthCert'],
  vehicle: ['carVehiclePhotos', 'bikeVehiclePhotos'],
  ownership: ['vehicleRegistrationCert', 'vehicleUsageRights', 'bankMortgageReceipt', 'temporaryVehiclePaper'],
  inspection: ['vehicleInspectionCert'],
  insurance: ['compulsoryCivilLiabilityInsurance', 'bikeCompulsoryCivilLiabilityInsurance'],
  cooperative: ['cooperativeBundle', 'coopMemberPayment', 'coopRegistrationCert', 'coopTransportConfirm'],
  badge: ['contractVehicleBadge'],
  stickerFront: ['coopContractStickerFront'],
  stickerRear: ['coopContractStickerRear'],
  bank: ['bankAccountQr'],
};

const GROUP_OF_DOCUMENT = new Map(
  Object.entries(DOCUMENTS).flatMap(([group, keys]) =>
    keys.map((key) => [key, group as DriverDossierGroupId] as const),
  ),
);

const IDENTITY_KEYS = ['fullName', 'idNumber', 'dateOfBirth', 'gender', 'address', 'temporaryAddress'];

/** The key of the document that a field holds photos of. */
export function driverDossierDocumentKey({ documentKey, input, key }: DossierField): string | undefined {
  if (documentKey) return documentKey;
  return input === 'images' && key.startsWith('document:') ? key.slice('document:'.length) : undefined;
}

export const driverDossierDocumentGroup = (documentKey: string): DriverDossierGroupId | undefined =>
  GROUP_OF_DOCUMENT.get(documentKey);

/** Every field has a topic, even one that this app does not know. */
export function driverDossierGroupOf(field: DossierField): DriverDossierGroupId {
  const { key, group } = field;
  const documentKey = driverDossierDocumentKey(field) ?? '';
  if (isDriverBankReviewKey(key)) return 'bank';
  const documentGroup = driverDossierDocumentGroup(documentKey);
  if (documentGroup) return documentGroup;
  if (key === 'vehicleDocumentStatus') return 'ownership';
  if (/insurance/i.test(documentKey)) return 'insurance';
  if (IDENTITY_KEYS.includes(key) || group === 'identityDocument') return 'identity';
  if (group === 'license' || group === 'vehicle' || group === 'cooperative') return group;
  if (key === 'personalTaxCode') return 'identity';
  return group === 'identity' ? 'personal' : 'additional';
}

export const isDriverCooperativeField = (field: DossierField): boolean =>
  ['cooperative', 'badge'].includes(driverDossierGroupOf(field));

/** Fields whose pending changes are withdrawn together. */
const CANCELLATION_SCOPES: readonly string[][] = [
  [...DRIVER_BANK_IDENTITY_REVIEW_KEYS, DRIVER_BANK_QR_REVIEW_KEY],
  ['emergencyName', 'emergencyPhone', 'emergencyRelationship'],
  ['fuelType', 'seatCount', 'bikeVehicleClass'],
  [
    'vehicleDocumentStatus',
    'document:vehicleUsageRights',
    'document:bankMortgageReceipt',
    'document:temporaryVehiclePaper',
  ],
];

export const driverFieldCancellationScope = (key: string): string[] => [
  ...(CANCELLATION_SCOPES.find((scope) => scope.includes(key)) ?? [key]),
];
