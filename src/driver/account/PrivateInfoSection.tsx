import { useContactVerification } from '@/account/contact/useContactVerification';
import { privateDateLabel, privateGenderLabel } from '@/account/settings/privateLabels';
import { readText } from '@/core/api/readFields';
import type { useDriverPrivateProfile } from '@/dossier/data/useDriverPrivateProfile';
import { driverContactDisplayValue } from '@/dossier/rules/driverContact';
import type { DriverProfileChangeRequest } from '@/rides/service/driverService';
import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import type { ProfileVerificationStatus } from '@/ui/account/profileStatus';

type PrivateRecord = Pick<ReturnType<typeof useDriverPrivateProfile>, 'driver' | 'privateProfile' | 'pending'>;

interface Props {
  record: PrivateRecord;
  editable: boolean;
  onEditPhone: () => void;
}

/** The personal data of a driver without a dossier. Only the phone number can be changed. */
export function PrivateInfoSection({ record, editable, onEditPhone }: Props) {
  const changes = useContactVerification('driver');
  const hasBeenRead = record.driver !== null && record.privateProfile !== null;
  return rowsOf(record).map(({ label, required, value: known, contact, keys }, index, { length }) => {
    const value = (contact && changes.value(contact)) ?? known;
    const isMissing = hasBeenRead && !value?.trim();
    const status = contact ? changes.status(contact) : isMissing ? 'missing' : undefined;
    return (
      <InlineEditableProfileRow
        key={label}
        label={label}
        required={required}
        value={value}
        emptyValueLabel="—"
        pendingValue={proposedValue(record.pending, keys)}
        verificationStatus={status}
        {...(status && CONTACT_STATUS[status])}
        reviewCaption
        appearance="plain"
        compact
        personalCard
        last={index === length - 1}
        editable={contact === 'phone'}
        editPresentation="modal"
        editDisabled={!editable}
        onEdit={onEditPhone}
      />
    );
  });
}

/** The usual texts speak of papers. */
const CONTACT_STATUS: Partial<Record<ProfileVerificationStatus, object>> = {
  changed: { verificationLabel: 'Chưa xác minh', reviewCaptionText: 'Chưa xác minh' },
  rejected: { verificationLabel: 'Bị từ chối' },
};

interface Row {
  label: string;
  required?: boolean;
  value: string | null | undefined;
  /** Is changed in an editor of its own. */
  contact?: 'phone' | 'email';
  /** The names of this value in a change request. */
  keys?: string[];
}

function rowsOf({ driver, privateProfile }: PrivateRecord): Row[] {
  const { legalName, email, dateOfBirth, gender, ...others } = privateProfile ?? {};
  return [
    { label: 'Số điện thoại', required: true, value: driver?.phone, contact: 'phone', keys: ['phone'] },
    { label: 'Họ tên', required: true, value: legalName || driver?.name },
    { label: 'Email', value: email, contact: 'email', keys: ['email'] },
    { label: 'Ngày sinh', required: true, value: privateDateLabel(dateOfBirth) },
    { label: 'Giới tính', required: true, value: privateGenderLabel(gender) },
    {
      label: 'Người liên hệ khẩn cấp',
      value: driverContactDisplayValue(others),
      keys: ['emergencyName', 'emergencyPhone'],
    },
  ];
}

function proposedValue(pending: DriverProfileChangeRequest | null, keys: string[] = []): string | undefined {
  if (pending?.kind !== 'PRIVATE_PROFILE') return undefined;
  const { privatePatch } = pending.payload;
  const values = keys.flatMap((key) => readText(privatePatch[key])?.trim() || []);
  return values.length > 0 ? values.join(' · ') : undefined;
}
