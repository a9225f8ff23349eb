import { EmergencyContactField } from '@/account/review/EmergencyContactField';
import type { FieldErrors } from '@/core/text/validators';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { type DriverContact, hasDriverContact } from '../rules/driverContact';

interface Props {
  value: DriverContact;
  errors: FieldErrors;
  onChange: (change: Partial<DriverContact>) => void;
  disabled?: boolean;
  /** The parts that cannot be changed now. */
  locked?: readonly (keyof DriverContact)[];
  /** The first field gets the focus when the page opens. */
  autoFocusFirst?: boolean;
}

/** Name and phone number of an emergency contact. Both are optional, but if one is filled in, the other is required. */
export function DriverContactFields({ value, errors, onChange, disabled, locked = [], autoFocusFirst }: Props) {
  const isOpen = !disabled && locked.length < 2;
  const focus = useEntryInputFocus(Boolean(autoFocusFirst) && isOpen);
  const isRequired = hasDriverContact(value);
  return (
    <EmergencyContactField
      value={value}
      onChange={onChange}
      nameError={errors.emergencyName}
      phoneError={errors.emergencyPhone}
      editable={isOpen}
      locked={locked[0]}
      required={isRequired}
      phoneRequired={isRequired}
      inputRef={focus}
    />
  );
}
