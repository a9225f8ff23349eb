import type {
  DossierField,
  DossierOption,
  DossierValue,
  DriverReviewGroup,
  DriverReviewStatus,
} from './dossierRecords';

export const DRIVER_REVIEW_STATUSES = ['SUBMITTED', 'REJECTED', 'VERIFIED'] as const satisfies DriverReviewStatus[];

export const DRIVER_REVIEW_LABEL: Record<DriverReviewStatus, string> = {
  SUBMITTED: 'Chờ xác minh',
  REJECTED: 'Không hợp lệ',
  VERIFIED: 'Đã xác minh',
};

export const DRIVER_REVIEW_GROUP_LABEL: Record<DriverReviewGroup, string> = {
  identity: 'Thông tin cá nhân',
  identityDocument: 'CCCD',
  license: 'Giấy phép lái xe',
  vehicle: 'Phương tiện',
  cooperative: 'Hợp tác xã',
  payment: 'Ngân hàng và thuế',
  additional: 'Giấy tờ bổ sung',
};

/** Whether a verified field belongs to a set of changed fields. They take effect once all of them are verified. */
export const awaitsItsSet = (field: DossierField): boolean =>
  Boolean(
    field.identityBundlePending ||
      field.licenseBundlePending ||
      field.vehicleChangeSubmitted ||
      field.ownershipChangePending,
  );

/** Whether the approved document has expired. */
export const isExpiredPaper = (field: DossierField): boolean =>
  Boolean(
    field.approvedInsuranceExpired ||
      field.approvedInspectionExpired ||
      field.approvedBadgeExpired ||
      field.approvedLicenseExpired,
  );

/** The state of a field's review, in words. */
export function driverReviewDisplayLabel(field: DossierField): string {
  if (field.status === 'VERIFIED' && awaitsItsSet(field)) return 'Đã xác minh · Chờ áp dụng cả bộ';
  return field.submitted ? DRIVER_REVIEW_LABEL[field.status] : 'Chờ bổ sung';
}

/** The value of a field as a screen writes it. */
export function driverReviewValueLabel({ key, input, value, options }: DossierField): string {
  if (key === 'bikeVehicleClass') return labelOf(driverBikeFuelReviewOptions(value), value) ?? '—';
  if (value === null || value === '') return '—';
  if (Array.isArray(value)) return `${value.length} ảnh`;
  const written = String(value);
  return labelOf(options, written) ?? (input === 'date' ? writtenDay(written) : written);
}

const labelOf = (options: DossierOption[] | null | undefined, value: DossierValue) =>
  options?.find((option) => option.value === value)?.label;

export const writtenDay = (day: string) => day.replace(/^(\d{4})-(\d{2})-(\d{2})$/, '$3/$2/$1');

/**
 * The fuels of a motorbike. The server also has the class SCOOTER, which drivers cannot choose: a field with that class
 * keeps it as petrol.
 */
export const driverBikeFuelReviewOptions = (value: DossierValue | undefined): DossierOption[] => [
  { value: value === 'SCOOTER' ? 'SCOOTER' : 'MANUAL', label: 'Xăng' },
  { value: 'ELECTRIC', label: 'Điện' },
];
