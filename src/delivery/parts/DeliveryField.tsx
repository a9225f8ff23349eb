import { type ComponentRef, type Ref, useState } from 'react';
import { StyleSheet, Text, type TextInput, type TextInputProps, View } from 'react-native';
import { AmountInput } from '@/ui/forms/AmountInput';
import { FormRow, stackedFormField } from '@/ui/forms/FormRow';
import { KeyboardFormTextInput } from '@/ui/forms/KeyboardFormTextInput';
import { APP_UI } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { deliveryStyles } from './deliveryStyles';
import { ErrorText } from './ErrorText';

interface DeliveryFieldProps extends TextInputProps {
  ref?: Ref<ComponentRef<typeof TextInput>>;
  label: string;
  /** The label stands above the input, which then has room for a whole name. */
  stacked?: boolean;
  /** For amounts in whole dong. They are shown with dots, while `value` has only the digits. */
  money?: boolean;
  validationError?: string;
}

/** A labelled text input with its error. In a `KeyboardForm` it scrolls itself into view. */
export function DeliveryField({ label, stacked, money, validationError, ...input }: DeliveryFieldProps) {
  const look = useLook(input, validationError);
  const Field = money ? AmountInput : KeyboardFormTextInput;
  return (
    <View style={deliveryStyles.field}>
      <FormRow
        label={<Text style={deliveryStyles.label}>{label}</Text>}
        stacked={stacked || stackedFormField(label, input.multiline) || label === 'Nội dung'}
      >
        <Field aria-label={label} placeholderTextColor={COLORS.muted} {...input} {...look} />
      </FormRow>
      <ErrorText text={validationError} />
    </View>
  );
}

type Look = Pick<TextInputProps, 'style' | 'multiline' | 'editable' | 'onFocus' | 'onBlur'>;

/** The border of the input shows the focus, and an error. */
function useLook({ style, multiline, editable, onFocus, onBlur }: Look, validationError?: string) {
  const [focused, setFocused] = useState(false);
  return {
    onFocus(event: Parameters<NonNullable<typeof onFocus>>[0]) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event: Parameters<NonNullable<typeof onBlur>>[0]) {
      setFocused(false);
      onBlur?.(event);
    },
    style: [
      deliveryStyles.input,
      multiline && styles.multiline,
      focused && styles.focused,
      Boolean(validationError) && styles.failed,
      editable === false && styles.readOnly,
      style,
    ],
  };
}

const styles = StyleSheet.create({
  multiline: { minHeight: 72, textAlignVertical: 'top' }, // two lines
  focused: { borderColor: APP_UI.link },
  failed: { borderColor: COLORS.danger },
  readOnly: { backgroundColor: COLORS.surfaceAlt, color: COLORS.muted },
});
