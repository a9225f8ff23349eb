import type { ContactVerification } from '@/account/contact/useContactVerification';
import { privateDateLabel, privateGenderLabel } from '@/account/settings/privateLabels';
import { readText } from '@/core/api/readFields';
import { driverContactDisplayValue } from '@/dossier/rules/driverContact';
import type { DriverProfile } from '@/rides/service/driverProfile';
import type { DriverProfileChangeRequest } from '@/rides/service/driverService';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import type { ProfileVerificationStatus } from '@/ui/account/profileStatus';
import type { PrivateProfile } from '@/wallet/profileService';

interface Props {
  driver: DriverProfile | null;
  privateProfile: PrivateProfile | null;
  /** A change that waits for an operator. */
  pending: DriverProfileChangeRequest | null;
  contact: ContactVerification;
  editable: boolean;
  onEditPhone: () => void;
}

interface Row {
  label: string;
  required?: boolean;
  value: string | null | undefined;
  /** Of the record. A change of them is shown with the row. */
  keys?: string[];
  /** Of its own change; without one, a missing value is marked. */
  status?: ProfileVerificationStatus | null;
  onEdit?: () => void;
}

/** The personal data of a driver without a dossier. Of these only the phone number can be changed. */
export function PrivateInfoSection({ driver, privateProfile, pending, contact, editable, onEditPhone }: Props) {
  const known = privateProfile ?? {};
  const rows: Row[] = [
    {
      label: 'Số điện thoại',
      required: true,
      value: contact.value('phone') ?? driver?.phone,
      keys: ['phone'],
      status: contact.status('phone') ?? null,
      onEdit: onEditPhone,
    },
    { label: 'Họ tên', required: true, value: known.legalName || driver?.name },
    {
      label: 'Email',
      value: contact.value('email') ?? known.email,
      keys: ['email'],
      status: contact.status('email') ?? null,
    },
    { label: 'Ngày sinh', required: true, value: privateDateLabel(known.dateOfBirth) },
    { label: 'Giới tính', required: true, value: privateGenderLabel(known.gender) },
    {
      label: 'Người liên hệ khẩn cấp',
      value: driverContactDisplayValue(known),
      keys: ['emergencyName', 'emergencyPhone'],
    },
  ];
  return rows.map(({ label, required, value, keys = [], status, onEdit }) => (
    <InlineEditableProfileRow
      key={label}
      label={label}
      required={required}
      value={value}
      emptyValueLabel="—"
      pendingValue={proposedValue(pending, keys)}
      verificationStatus={(status === undefined && !value?.trim() ? 'missing' : status) ?? undefined}
      {...(status && CONTACT_STATUS[status])}
      reviewCaption
      appearance="plain"
      compact
      personalCard
      editable={onEdit !== undefined}
      editPresentation="modal"
      editDisabled={!editable}
      onEdit={onEdit}
    />
  ));
}

/** The usual words are about papers. */
const CONTACT_STATUS: Partial<Record<ProfileVerificationStatus, object>> = {
  changed: { verificationLabel: 'Chưa xác minh', reviewCaptionText: 'Chưa xác minh' },
  rejected: { verificationLabel: 'Bị từ chối' },
};

function proposedValue(pending: DriverProfileChangeRequest | null, keys: string[]): string | undefined {
  if (pending?.kind !== 'PRIVATE_PROFILE') return undefined;
  const { privatePatch } = pending.payload;
  const values = keys.flatMap((key) => readText(privatePatch[key])?.trim() || []);
  return values.length > 0 ? values.join(' · ') : undefined;
}
