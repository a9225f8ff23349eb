import { formValidationMessage, validators } from '@/core/text/validators';
import type { EmergencyContactEntry } from './EmergencyContactField';
import type { ProfileReviewField, RiderReviewValue } from './riderReviewModel';

/** What the inputs of the dialog hold: a text, or a contact. */
export interface ReviewEntry {
  text: string;
  contact: EmergencyContactEntry;
}

/** What is wrong with an entry. `text` belongs to the only input of a text. */
export interface ReviewEntryErrors {
  text?: string;
  name?: string;
  phone?: string;
}

export function reviewEntry(value: RiderReviewValue): ReviewEntry {
  const { emergencyName, emergencyPhone } = typeof value === 'object' && value ? value : {};
  return {
    text: typeof value === 'string' ? value : '',
    contact: { emergencyName: emergencyName ?? '', emergencyPhone: emergencyPhone ?? '' },
  };
}

/** The value that was typed. If there is a message, the value must not be sent. `ownPhone` is the rider's number. */
export function reviewEdit(
  { key, label, required }: Pick<ProfileReviewField, 'key' | 'label' | 'required'>,
  { text, contact }: ReviewEntry,
  ownPhone: string | null,
): { value: RiderReviewValue; errors: ReviewEntryErrors; message: string } {
  if (key === 'emergencyContact') {
    const value = { emergencyName: trimmed(contact.emergencyName), emergencyPhone: trimmed(contact.emergencyPhone) };
    const isEmpty = !value.emergencyName && !value.emergencyPhone;
    const errors = isEmpty ? {} : contactErrors(contact, ownPhone);
    return { value, errors, message: formValidationMessage({ ...errors }) };
  }
  const value = trimmed(text);
  const message = required && !value ? `Vui lòng nhập ${label.toLocaleLowerCase('vi')}.` : '';
  return { value, errors: message ? { text: message } : {}, message };
}

function contactErrors({ emergencyName, emergencyPhone }: EmergencyContactEntry, ownPhone: string | null) {
  const isOwnPhone = emergencyPhone.trim() === ownPhone;
  return {
    name: validators.name(emergencyName, 'Tên người liên hệ') ?? undefined,
    phone: validators.phone(emergencyPhone) ?? (isOwnPhone ? 'SĐT người liên hệ phải khác số chính.' : undefined),
  };
}

const trimmed = (text: string) => text.trim() || null;
