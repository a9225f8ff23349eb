import { type ComponentRef, type ReactNode, type Ref, useState } from 'react';
import {
  type StyleProp,
  StyleSheet,
  Text,
  type TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { AnnouncedText } from '../controls/AnnouncedText';
import { AppIcon } from '../controls/AppIcon';
import { APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '../theme/appTheme';
import { COLORS, FONT_SIZE } from '../theme/tokens';
import { AmountInput } from './AmountInput';
import { FieldLabel, FormRow, stackedFormField, useLargeText } from './FormRow';
import { KeyboardFormTextInput } from './KeyboardFormTextInput';

export interface InputProps extends TextInputProps {
  ref?: Ref<ComponentRef<typeof TextInput>>;
  label?: string;
  /** Puts the label beside the field. Fields for long texts keep it above. */
  inlineLabel?: boolean;
  labelStyle?: StyleProp<TextStyle>;
  required?: boolean;
  compact?: boolean;
  /** Any value is shown as text. Undefined, false and "" mean that there is no error. */
  error?: unknown;
  hint?: string;
  success?: boolean;
  /** For whole dong, which are written with dots. The value is the digits alone. */
  money?: boolean;
  /** A small control at the field's right end, such as a clear button. */
  rightAccessory?: ReactNode;
  wrapperStyle?: StyleProp<ViewStyle>;
  errorTextStyle?: StyleProp<TextStyle>;
}

export function Input({
  label,
  inlineLabel = false,
  labelStyle,
  required,
  compact = false,
  multiline = false,
  error,
  hint,
  success = false,
  money = false,
  editable = true,
  maxLength = 255,
  rightAccessory,
  style,
  wrapperStyle,
  errorTextStyle,
  onFocus,
  onBlur,
  ...input
}: InputProps) {
  const [focused, setFocused] = useState(false);
  const Field = money ? AmountInput : KeyboardFormTextInput;
  const largeText = useLargeText();
  const beside = label !== undefined && inlineLabel && !largeText && !stackedFormField(label, multiline);

  const frame = (
    <View
      style={[
        styles.frame,
        compact && styles.compactFrame,
        multiline && styles.multilineFrame,
        focused && editable && styles.focused,
        Boolean(error) && styles.failed,
        !editable && styles.readOnly,
      ]}
    >
      <Field
        aria-label={label}
        placeholderTextColor={COLORS.placeholder}
        {...input}
        editable={editable}
        multiline={multiline}
        maxLength={maxLength}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        style={[
          styles.input,
          compact && !multiline && styles.compactInput,
          multiline && styles.multilineInput,
          !editable && styles.readOnlyInput,
          style,
        ]}
      />
      {rightAccessory ? <View style={styles.accessory}>{rightAccessory}</View> : null}
    </View>
  );

  const labelText = label ? (
    <FieldLabel label={label} required={required} style={[beside && styles.besideLabel, labelStyle]} />
  ) : null;

  return (
    <View style={[styles.block, wrapperStyle]}>
      {beside ? (
        <FormRow label={labelText}>{frame}</FormRow>
      ) : (
        <>
          {labelText}
          {frame}
        </>
      )}
      <Message error={error} success={success} hint={hint} errorTextStyle={errorTextStyle} />
    </View>
  );
}

function Message({
  error,
  success,
  hint,
  errorTextStyle,
}: Pick<InputProps, 'error' | 'success' | 'hint' | 'errorTextStyle'>) {
  if (error) {
    return (
      <View style={styles.message}>
        <AppIcon name="alert-circle" size={14} color={COLORS.danger} style={styles.messageIcon} />
        <AnnouncedText style={[styles.error, errorTextStyle]}>{String(error)}</AnnouncedText>
      </View>
    );
  }
  if (success) {
    return (
      <View style={styles.message}>
        <AppIcon name="checkmark-circle" size={14} color={COLORS.primaryPressed} style={styles.messageIcon} />
        <Text style={styles.success}>Hợp lệ</Text>
      </View>
    );
  }
  return hint ? <Text style={styles.hint}>{hint}</Text> : null;
}

const styles = StyleSheet.create({
  block: { marginBottom: 16 },
  besideLabel: { marginBottom: 0 },
  frame: { ...APP_SURFACE.input, flexDirection: 'row', alignItems: 'center', minHeight: 52 },
  compactFrame: { minHeight: 44 },
  multilineFrame: { minHeight: 96, alignItems: 'flex-start' },
  focused: { borderWidth: 1.5, borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft },
  failed: { borderWidth: 1.5, borderColor: COLORS.danger, backgroundColor: APP_UI.white },
  readOnly: { borderColor: COLORS.borderSubtle, backgroundColor: COLORS.surfaceAlt },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: 14,
    paddingVertical: 8,
    fontSize: 16,
    color: COLORS.text,
    textAlignVertical: 'center',
    ...NO_FOCUS_RING,
  },
  compactInput: { fontSize: 15 },
  multilineInput: { textAlignVertical: 'top', paddingVertical: 12 },
  readOnlyInput: { color: COLORS.muted },
  accessory: { width: 36, height: 36, marginRight: 6, alignItems: 'center', justifyContent: 'center' },
  message: { flexDirection: 'row', alignItems: 'flex-start', gap: 6, marginTop: 6 },
  messageIcon: { lineHeight: 19 }, // beside the first line
  error: { flex: 1, color: COLORS.danger, fontSize: FONT_SIZE.small, lineHeight: 19, fontWeight: '500' },
  success: { flex: 1, color: COLORS.primaryPressed, fontSize: FONT_SIZE.small, lineHeight: 19 },
  hint: { ...APP_TEXT.muted, marginTop: 6 },
});
