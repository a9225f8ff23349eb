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

/** A verified field that belongs to a changed set: the set applies once all of it is verified. */
export const awaitsItsSet = (field: DossierField): boolean =>
  Boolean(
    field.identityBundlePending ||
      field.licenseBundlePending ||
      field.vehicleChangeSubmitted ||
      field.ownershipChangePending,
  );

/** Whether the approved paper is out of date. */
export const isExpiredPaper = (field: DossierField): boolean =>
  Boolean(
    field.approvedInsuranceExpired ||
      field.approvedInspectionExpired ||
      field.approvedBadgeExpired ||
      field.approvedLicenseExpired,
  );

/** How far the review of a field is, in words. */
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

/** What a motorbike runs on. Petrol keeps the class of a scooter, which the server has but drivers do not choose. */
export const driverBikeFuelReviewOptions = (value: DossierValue | undefined): DossierOption[] => [
  { value: value === 'SCOOTER' ? 'SCOOTER' : 'MANUAL', label: 'Xăng' },
  { value: 'ELECTRIC', label: 'Điện' },
];
