import { InlineEditableProfileRow } from '@/ui/account/InlineEditableProfileRow';
import { contactMark, type EmergencyContact } from './dossierReviewRows';

interface Props {
  contact: EmergencyContact;
  last: boolean;
  /** Without it the row only shows. */
  onEdit?: () => void;
}

/** Whom to call when something has happened to the driver: name and number in one row. */
export function EmergencyContactRow({ contact, last, onEdit }: Props) {
  const mark = contactMark(contact);
  return (
    <InlineEditableProfileRow
      appearance="plain"
      compact
      personalCard
      last={last}
      label="Người liên hệ khẩn cấp"
      value={contact.value}
      emptyValueLabel="—"
      verificationStatus={mark.status}
      verificationLabel={mark.label}
      verificationPresentation="icon"
      reviewCaption
      editable={onEdit !== undefined}
      editPresentation="modal"
      editActionLabel={contact.value ? 'Sửa' : 'Bổ sung'}
      onEdit={onEdit}
    />
  );
}
