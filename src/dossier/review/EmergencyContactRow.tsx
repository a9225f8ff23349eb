import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { PROFILE_REVIEW_STATE } from '@/ui/account/profileStatus';
import { type EmergencyContact, statusOf } from './dossierReviewRows';

interface Props {
  contact: EmergencyContact;
  last: boolean;
  /** If absent, the row cannot be edited. */
  onEdit?: () => void;
}

/** Name and phone number of the emergency contact, in one row. */
export function EmergencyContactRow({ contact, last, onEdit }: Props) {
  const { value, state } = contact;
  return (
    <InlineEditableProfileRow
      appearance="plain"
      compact
      personalCard
      last={last}
      label="Người liên hệ khẩn cấp"
      value={value}
      emptyValueLabel="—"
      pendingValue={contact.pendingValue}
      refusedValue={contact.refusedValue}
      verificationStatus={statusOf(state)}
      verificationLabel={PROFILE_REVIEW_STATE[state].label}
      verificationPresentation="icon"
      reviewCaption
      editable={onEdit !== undefined}
      editPresentation="modal"
      editActionLabel={value ? 'Sửa' : 'Bổ sung'}
      onEdit={onEdit}
    />
  );
}
