import { type ComponentRef, type Ref, useState } from 'react';
import { StyleSheet, Text, type TextInput, type TextInputProps, View } from 'react-native';
import { FormRow, stackedFormField } from '@/ui/forms/FormRow';
import { KeyboardFormTextInput } from '@/ui/forms/KeyboardFormTextInput';
import { APP_UI } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';
import { deliveryStyles } from './deliveryStyles';

interface DeliveryFieldProps extends TextInputProps {
  ref?: Ref<ComponentRef<typeof TextInput>>;
  label: string;
  validationError?: string;
}

/** A labelled text input with what is wrong with it. In a `KeyboardForm` it scrolls itself into view. */
export function DeliveryField({ label, validationError, style, onFocus, onBlur, ...input }: DeliveryFieldProps) {
  const [focused, setFocused] = useState(false);
  const stacked = stackedFormField(label, input.multiline) || label === 'Nội dung';

  return (
    <View style={deliveryStyles.field}>
      <FormRow label={<Text style={deliveryStyles.label}>{label}</Text>} stacked={stacked}>
        <KeyboardFormTextInput
          aria-label={label}
          placeholderTextColor={COLORS.muted}
          {...input}
          onFocus={(event) => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[
            deliveryStyles.input,
            input.multiline && styles.multiline,
            focused && styles.focused,
            Boolean(validationError) && styles.failed,
            input.editable === false && styles.readOnly,
            style,
          ]}
        />
      </FormRow>
      {validationError ? (
        <Text role="alert" style={deliveryStyles.error}>
          {validationError}
        </Text>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  multiline: { minHeight: 88, textAlignVertical: 'top' },
  focused: { borderColor: APP_UI.link },
  failed: { borderColor: COLORS.danger },
  readOnly: { backgroundColor: COLORS.surfaceAlt, color: COLORS.muted },
});
