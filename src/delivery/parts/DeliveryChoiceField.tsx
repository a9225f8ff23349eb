/*
 * Lets a choice with string or null values use RegistrationChoices, which works with string keys.
 * Values become keys on the way in, and a pressed key becomes the option's own value again on the
 * way out.
 */
import { Text } from 'react-native';
import { RegistrationChoices } from '@/ui/forms/RegistrationChoices';
import { deliveryStyles } from './deliveryStyles';

interface DeliveryChoiceFieldProps<Value extends string | null> {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  disabled?: boolean;
  onChange: (value: Value) => void;
}

/** A choice of a few options, which are all visible. */
export function DeliveryChoiceField<Value extends string | null>({
  label,
  value,
  options,
  disabled,
  onChange,
}: DeliveryChoiceFieldProps<Value>) {
  return (
    <RegistrationChoices
      label={label}
      labelContent={<Text style={deliveryStyles.label}>{label}</Text>}
      stacked={options.length > 2} // beside the label there is room for two
      value={keyOf(value)}
      options={options.map((option) => ({ key: keyOf(option.value), label: option.label }))}
      disabled={disabled}
      onChange={(key) => {
        // Searching by key brings a null option back as null. The first match wins, and an unknown
        // key changes nothing.
        const chosen = options.find((option) => keyOf(option.value) === key);
        if (chosen) onChange(chosen.value);
      }}
    />
  );
}

const keyOf = (value: string | null) => value ?? '';
