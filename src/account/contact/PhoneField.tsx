import { nationalInputFault } from '@/core/text/vietnamPhone';
import { AccountEditTextField } from '@/ui/forms/AccountEditTextField';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { CONTACT_LABEL } from './contactLabel';

interface PhoneFieldProps {
  /** The digits behind "+84". */
  national: string;
  /** Receives the text exactly as it was typed or pasted. */
  onChangeText: (text: string) => void;
  editable: boolean;
  error?: string;
  /** Opens the keyboard at once, for a page that has only this field. */
  focusedOnEntry?: boolean;
}

/** Without a `maxLength`: a pasted number may come with its country code and blanks. */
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
