import type { ComponentRef, ReactNode, Ref } from 'react';
import { type FocusEvent, StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { CalendarDateInput } from '../pickers/CalendarDateInput';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { FieldError, FormRow, RequiredMark, stackedFormField } from './FormRow';
import { useScrollInputOnFocus } from './KeyboardFormTextInput';
import { takeTyped } from './takeTyped';

interface AccountEditTextFieldProps extends TextInputProps {
  label: string;
  showLabel?: boolean;
  /** Replaces the label and its required mark, even without `showLabel`. */
  labelContent?: ReactNode;
  /** The label goes above the input, which then has room for a whole name. */
  stacked?: boolean;
  required?: boolean;
  /** A fixed text before the input, such as "+84". */
  prefix?: string;
  error?: string;
  /** A date in the form DD/MM/YYYY, with a calendar. */
  date?: boolean;
  /** Limits of a date, as ISO dates. */
  minimumDate?: string;
  maximumDate?: string;
  inputRef?: Ref<ComponentRef<typeof TextInput>>;
}

/** The text field of the account, profile, contact and dossier forms. */
export function AccountEditTextField({
  label,
  showLabel = true,
  labelContent,
  stacked,
  required,
  prefix,
  error,
  date = false,
  minimumDate,
  maximumDate,
  inputRef,
  style,
  onFocus,
  ...input
}: AccountEditTextFieldProps) {
  const scrollIntoView = useScrollInputOnFocus();
  const labelText = labelContent ?? (showLabel && <AccountFieldLabel label={label} required={required} />);
  const shared = {
    'aria-label': label,
    placeholderTextColor: COLORS.placeholder,
    ...input,
    onFocus: (event: FocusEvent) => {
      scrollIntoView(event);
      onFocus?.(event);
    },
    style: [
      styles.input,
      Boolean(prefix) && styles.besidePrefix,
      input.multiline && styles.multiline,
      Boolean(error) && styles.failed,
      input.editable === false && styles.readOnly,
      style,
    ],
  };

  return (
    <View>
      <FormRow label={labelText} stacked={stacked || stackedFormField(label, input.multiline)}>
        <View style={styles.row}>
          {prefix ? (
            <View style={styles.prefix}>
              <Text style={styles.prefixText}>{prefix}</Text>
            </View>
          ) : null}
          {date ? (
            <CalendarDateInput
              {...shared}
              label={label}
              inputRef={inputRef}
              minimumDate={minimumDate}
              maximumDate={maximumDate}
            />
          ) : (
            <TextInput {...shared} ref={inputRef} onChangeText={takeTyped(input)} />
          )}
        </View>
      </FormRow>
      <FieldError text={error} />
    </View>
  );
}

/** The label of a field in the account, profile, contact and dossier forms. */
export const AccountFieldLabel = ({ label, required }: { label: string; required?: boolean }) => (
  <Text style={styles.label}>
    {label}
    <RequiredMark required={required} keepWithLabel />
  </Text>
);

const frame = { ...APP_SURFACE.input, minHeight: 54, borderBottomWidth: 1, borderBottomColor: APP_UI.inputBorder };

const styles = StyleSheet.create({
  label: { ...ACCOUNT_TYPOGRAPHY.label, fontSize: 14, lineHeight: 20, color: APP_UI.muted },
  row: { flexDirection: 'row', alignItems: 'stretch', gap: 12 },
  prefix: { ...frame, minWidth: 68, paddingHorizontal: 12, alignItems: 'center', justifyContent: 'center' },
  prefixText: { ...ACCOUNT_TYPOGRAPHY.value, color: COLORS.text },
  input: {
    ...APP_TEXT.body,
    ...frame,
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 14,
    paddingVertical: 10,
    textAlignVertical: 'center',
    ...NO_FOCUS_RING,
  },
  besidePrefix: { paddingHorizontal: 10 }, // leaves room for a whole phone number on a small phone
  multiline: { minHeight: 96, textAlignVertical: 'top' },
  failed: { borderColor: COLORS.danger, borderBottomColor: COLORS.danger },
  readOnly: { backgroundColor: COLORS.surfaceAlt, color: COLORS.muted },
});
