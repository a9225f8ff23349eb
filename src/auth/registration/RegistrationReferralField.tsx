import type { StyleProp, ViewStyle } from 'react-native';
import { withoutDiacritics } from '@/core/text/plainWords';
import { CODE_TYPING } from '@/ui/forms/codeTyping';
import { FormField } from '@/ui/forms/FormField';
import { normalizeReferralCodeInput, REFERRAL_CODE_INPUT_MAX_LENGTH } from '@/wallet/invite/inviteCodes';

interface RegistrationReferralFieldProps {
  value: string;
  /** The code or the whole form is being checked, so nothing can be typed. */
  checking: boolean;
  error?: string;
  /** Gets the code as it would be sent: letters A–Z and digits. */
  onChange: (code: string) => void;
  wrapperStyle?: StyleProp<ViewStyle>;
}

export function RegistrationReferralField({
  value,
  checking,
  error,
  onChange,
  wrapperStyle,
}: RegistrationReferralFieldProps) {
  return (
    <FormField
      label="Mã giới thiệu (nếu có)"
      value={value}
      onChangeText={(text) => onChange(normalizeReferralCodeInput(withoutDiacritics(text)))}
      editable={!checking}
      error={error}
      {...CODE_TYPING}
      maxLength={REFERRAL_CODE_INPUT_MAX_LENGTH}
      wrapperStyle={wrapperStyle}
    />
  );
}
