import { nationalInputFault } from '@/core/text/vietnamPhone';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { CONTACT_LABEL } from './contactLabel';

interface PhoneFieldProps {
  /** The digits behind "+84". */
  national: string;
  /** Receives what was typed or pasted, as it is. */
  onChangeText: (text: string) => void;
  editable: boolean;
  error?: string;
  /** The page is only there for this field: the keyboard comes up by itself. */
  focusedOnEntry?: boolean;
}

/** It has no limit of its own: a pasted number comes with its country code and blanks. */
export function PhoneField({ national, focusedOnEntry = false, error, ...field }: PhoneFieldProps) {
  const input = useEntryInputFocus(focusedOnEntry && field.editable);
  return (
    <AccountEditTextField
      {...field}
      inputRef={input}
      label={CONTACT_LABEL.phone}
      showLabel={false}
      prefix="+84"
      value={national}
      error={nationalInputFault(national) ?? error}
      keyboardType="phone-pad"
      autoComplete="tel-national"
      autoCorrect={false}
    />
  );
}
