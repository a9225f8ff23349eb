import { EmergencyContactField } from '@/account/review/EmergencyContactField';
import type { FieldErrors } from '@/core/text/validators';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { type DriverContact, hasDriverContact } from '../rules/driverContact';

interface Props {
  value: DriverContact;
  errors: FieldErrors;
  onChange: (change: Partial<DriverContact>) => void;
  disabled?: boolean;
  /** The parts that may not change now. */
  locked?: readonly (keyof DriverContact)[];
  /** The cursor is in the first field as soon as the page opens. */
  autoFocusFirst?: boolean;
}

/** Name and phone of an emergency contact: optional together, required once one of them is there. */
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
