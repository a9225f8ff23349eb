import type { ProfileVerificationStatus } from '@/ui/account/profileStatus';
import { CONTACT_LABEL } from '../contact/contactLabel';
import { contactStatusLabel } from '../contact/contactStatusLabel';
import type { ContactVerification } from '../contact/useContactVerification';
import { proposedContactText, riderReviewValue } from '../review/profileReviewState';
import { fieldIn, type ProfileReviewField, type ProfileReviewView } from '../review/riderReviewModel';

export interface PersonalInfoRow {
  key: 'name' | 'phone' | 'email' | 'emergencyContact';
  label: string;
  required: boolean;
  value: string | null | undefined;
  /** A new value that waits for an operator. Shown beside the value in use. */
  pendingValue?: string;
  /** A new value that was refused. Shown beside the value in use. */
  refusedValue?: string;
  status?: ProfileVerificationStatus;
  /** The text beside the status. */
  statusLabel?: string;
  editable: boolean;
}

/** The rows of the page with the rider's personal information. */
export function personalInfoRows(view: ProfileReviewView, contact: ContactVerification): PersonalInfoRow[] {
  const phoneStatus = contact.status('phone');
  const email = contact.value('email') ?? view.email;
  const emailStatus = contact.status('email') ?? (email ? undefined : 'missing');
  const emergencyContact = fieldIn(view, 'emergencyContact');
  return [
    { key: 'name', label: 'Tên hiển thị', required: true, value: view.name, editable: true },
    {
      key: 'phone',
      label: CONTACT_LABEL.phone,
      required: true,
      value: contact.value('phone') ?? view.phone,
      status: phoneStatus,
      statusLabel: contactStatusLabel('phone', phoneStatus),
      editable: true,
    },
    {
      key: 'email',
      label: CONTACT_LABEL.email,
      required: false,
      value: email,
      status: emailStatus,
      statusLabel: contactStatusLabel('email', emailStatus),
      editable: true,
    },
    ...(emergencyContact ? [emergencyContactRow(emergencyContact)] : []),
  ];
}

/** The contact in use stays until an operator has approved another one. */
function emergencyContactRow({ label, required, editable, value, approvedValue, status }: ProfileReviewField) {
  const proposed = riderReviewValue(value);
  const inUse = riderReviewValue(approvedValue);
  const row = { key: 'emergencyContact' as const, label, required, editable };
  const isBesideOther = inUse !== null && inUse !== proposed;
  if (status === 'SUBMITTED') {
    if (isBesideOther) return { ...row, value: inUse, pendingValue: proposedContactText(value) };
    return { ...row, value: proposed, status: 'submitted' as const };
  }
  if (status === 'REJECTED') {
    if (isBesideOther) return { ...row, value: inUse, refusedValue: proposedContactText(value) };
    return { ...row, value: proposed, status: 'rejected' as const, statusLabel: 'Bị từ chối' };
  }
  return { ...row, value: proposed };
}
