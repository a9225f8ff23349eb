import { contactStatusLabel } from '@/account/contact/contactStatusLabel';
import type { ContactVerification } from '@/account/contact/useContactVerification';
import {
  driverFieldReviewState,
  driverFieldsReviewState,
  proposedContactText,
} from '@/account/review/profileReviewState';
import { operatingRegionLabel } from '@/auth/driver/operatingRegions';
import type { ProfileReviewState, ProfileVerificationStatus } from '@/ui/account/profileStatus';
import type { DossierField, DriverOnboardingView } from '../fields/dossierRecords';
import { awaitsItsSet, driverReviewDisplayLabel, driverReviewValueLabel } from '../fields/reviewLabels';
import { DRIVER_CONTACT_DISPLAY_KEYS, driverContactDisplayValue } from '../rules/driverContact';
import { canSupplementDriverProfileField, driverProfileFieldsWithEditPolicy } from '../rules/fieldEditPolicy';
import { type DriverReviewSelection, driverProfileReviewFields } from '../rules/reviewSelection';
import { hasTwoVersions, isProposedIdentity, shownVersion } from './reviewVersions';

/** A section of the registration, or the driver's personal data. */
export type DossierDisplay = Extract<DriverReviewSelection, { kind: 'fields' | 'personal' }>;

/** What a list shows: single fields, and in the personal data one row for the whole emergency contact. */
type ReviewRow = { field: DossierField; contact?: EmergencyContact };

export interface EmergencyContact {
  value: string | null;
  state: ProfileReviewState;
  /** A new contact that waits for review, while `value` is in use. */
  pendingValue?: string;
  /** A new contact that was refused, while `value` is in use. */
  refusedValue?: string;
}

const FIRST_PERSONAL_KEYS = ['phone', 'fullName', 'email', 'dateOfBirth', 'gender'];

export function dossierReviewRows(view: DriverOnboardingView, display: DossierDisplay): ReviewRow[] {
  const fields = driverProfileFieldsWithEditPolicy(driverProfileReviewFields(view, display));
  if (display.kind !== 'personal') return fields.map((field) => ({ field }));

  const place = ({ key }: DossierField) => FIRST_PERSONAL_KEYS.indexOf(key) + 1 || FIRST_PERSONAL_KEYS.length + 1;
  fields.sort((one, other) => place(one) - place(other));
  const contact = view.fields.filter(isContactField);
  const anchor = fields.find(isContactField) ?? contact.find(({ value }) => typeof value === 'string' && value.trim());
  if (!anchor) return fields.map((field) => ({ field }));

  const row = {
    field: anchor,
    contact: { value: contactText(contact), ...contactReview(fields.filter(isContactField)) },
  };
  const rows = fields.filter((field) => field === anchor || !isContactField(field));
  return rows.includes(anchor)
    ? rows.map((field) => (field === anchor ? row : { field }))
    : [...rows.map((field) => ({ field })), row];
}

const isContactField = ({ key }: DossierField) => (DRIVER_CONTACT_DISPLAY_KEYS as readonly string[]).includes(key);

function contactText(fields: DossierField[]): string | null {
  const texts = fields.map(({ key, hasApprovedValue, approvedValue, value }) => {
    const shown = hasApprovedValue ? approvedValue : value;
    return [key, typeof shown === 'string' ? shown : null];
  });
  return driverContactDisplayValue(Object.fromEntries(texts));
}

function contactReview(fields: DossierField[]): Omit<EmergencyContact, 'value'> {
  const state = driverFieldsReviewState(fields);
  const besideOther = fields.filter(
    (field) => field.hasApprovedValue && field.value !== field.approvedValue && driverFieldReviewState(field) === state,
  );
  if (besideOther.length === 0) return { state };
  const proposed = proposedContactText(besideOther.flatMap(({ value }) => value || []).join(' · '));
  return state === 'rejected' ? { state, refusedValue: proposed } : { state, pendingValue: proposed };
}

/** The state of a row's review: its mark, a label for screen readers, and a short text beside the mark. */
interface ReviewMark {
  status?: ProfileVerificationStatus;
  label?: string;
  caption?: string;
}

export const statusOf = (state: ProfileReviewState): ProfileVerificationStatus =>
  state === 'pending' ? 'submitted' : state;

export function fieldMark(field: DossierField): ReviewMark {
  const state = driverFieldReviewState(field);
  const isUnfinished = state === 'verified' && awaitsItsSet(field);
  return { status: isUnfinished ? 'submitted' : statusOf(state), label: driverReviewDisplayLabel(field) };
}

/** What the row of a text shows. */
interface ReviewText extends ReviewMark {
  value: string;
  /** The proposed value, if it waits for review. */
  pendingValue?: string;
  /** The proposed value with its state, for fields that show both versions. */
  proposal?: string;
  /** The label of the edit button. */
  action: string;
}

/** `contact`: the state of a changed phone number or e-mail address. Only given for the personal data. */
export function reviewText(
  field: DossierField,
  { phoneVerified }: DriverOnboardingView,
  contact: ContactVerification | null,
): ReviewText {
  const { key, submitted } = field;
  const action = canSupplementDriverProfileField(field) || !submitted ? 'Bổ sung' : 'Sửa';
  if (contact && (key === 'phone' || key === 'email')) {
    const value = contact.value(key) ?? shownVersion(field, true).value;
    const status = contact.status(key) ?? (key === 'phone' && !value ? 'missing' : undefined);
    const caption = contactStatusLabel(key, status);
    const contactAction = key === 'phone' ? 'Đổi' : status === 'changed' ? 'Xác minh' : action;
    return { value: String(value || '—'), status, label: caption, caption, action: contactAction };
  }

  const mark = fieldMark(field);
  const shown = valueText(shownVersion(field, contact !== null));
  if (contact) {
    const missing = mark.status === 'missing' && { label: 'Cần bổ sung', caption: 'Cần bổ sung' };
    const pendingValue = isProposedIdentity(field) ? valueText(field) : undefined;
    return { value: shown, pendingValue, ...mark, ...missing, action };
  }
  if (hasTwoVersions(field)) {
    const value = field.hasApprovedValue ? `Đang sử dụng: ${shown}` : 'Chưa có bản đang sử dụng';
    const proposal = `Đề nghị: ${valueText(field)} · ${mark.label}`;
    return { value, proposal: submitted ? proposal : undefined, ...mark, action };
  }
  const value = removalText(field, 'thông tin') ?? (submitted ? shown : '—');
  return { value, ...mark, action: key === 'phone' ? (phoneVerified ? 'Đổi' : 'Xác minh') : action };
}

/** Regions are spelt as in the form. */
const valueText = (field: DossierField): string => {
  const text = driverReviewValueLabel(field);
  return field.key === 'operatingProvince' ? operatingRegionLabel(text) : text;
};

/** Says that the driver has removed the value. Null if they have not. */
export function removalText({ removalRequested, value, status }: DossierField, what: 'thông tin' | 'tài liệu') {
  const isEmpty = value === null || value === '' || (Array.isArray(value) && value.length === 0);
  if (!removalRequested || !isEmpty) return null;
  return status === 'VERIFIED' ? `Đã gỡ ${what}` : `Yêu cầu gỡ ${what}`;
}
