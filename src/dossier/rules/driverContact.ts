import { type FieldErrors, validators } from '@/core/text/validators';
import { DRIVER_CONTACT_KEYS } from '../fields/fieldKeys';

/** The emergency contact as it is edited. */
export interface DriverContact {
  emergencyName: string;
  emergencyPhone: string;
}

/** The relationship is no longer asked for, but older dossiers have it. */
export const DRIVER_CONTACT_DISPLAY_KEYS = [...DRIVER_CONTACT_KEYS, 'emergencyRelationship'] as const;

export function hasDriverContact({ emergencyName, emergencyPhone }: DriverContact): boolean {
  return Boolean(emergencyName.trim() || emergencyPhone.trim());
}

/** The contact is optional, but must be complete if it is given. */
export function validateDriverContact(contact: DriverContact, registrationPhone?: string | null): FieldErrors {
  if (!hasDriverContact(contact)) return {};
  const errors: FieldErrors = {};
  const nameError = validators.name(contact.emergencyName, 'Họ tên người liên hệ');
  if (nameError) errors.emergencyName = nameError;

  const isOwnPhone = contact.emergencyPhone.trim() === registrationPhone?.trim();
  const phoneError =
    validators.phone(contact.emergencyPhone) ?? (isOwnPhone ? 'SĐT người liên hệ phải khác SĐT đăng ký.' : null);
  if (phoneError) errors.emergencyPhone = phoneError;
  return errors;
}

/** The known parts, one on each line. */
export function driverContactDisplayValue(
  contact: Partial<Record<(typeof DRIVER_CONTACT_DISPLAY_KEYS)[number], string | null>>,
): string | null {
  const lines = DRIVER_CONTACT_DISPLAY_KEYS.map((key) => contact[key]?.trim()).filter(Boolean);
  return lines.join('\n') || null;
}
