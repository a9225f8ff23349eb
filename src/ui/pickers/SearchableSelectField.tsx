/*
 * Shows one form field whose tap opens a searchable list in a `SelectionDialog`, and reports the
 * outcome to the form. The value belongs to the parent, and the component itself keeps just
 * whether the list is open. The dialog is mounted while open and unmounted on closing, so a search
 * does not outlive it. Props that the field does not use itself, such as `allowCustom` and
 * `maxLength`, pass through to the dialog in `...dialog`.
 */
import { type ReactNode, useState } from 'react';
import { Keyboard, Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { AppIcon } from '../controls/AppIcon';
import { FieldError, FieldLabel, FormRow } from '../forms/FormRow';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI, PRESSED } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import type { SelectOption } from './optionSearch';
import { SelectionDialog } from './SelectionDialog';

interface SearchableSelectFieldProps {
  label: string;
  options: readonly SelectOption[];
  value?: string;
  onChange: (value: string) => void;
  /** Called when the list closes, with the chosen or the unchanged value. */
  onBlur?: (value: string) => void;
  placeholder?: string;
  showLabel?: boolean;
  labelContent?: ReactNode;
  required?: boolean;
  error?: string;
  disabled?: boolean;
  compact?: boolean;
  /** The taller form. */
  appearance?: 'underline';
  wrapperStyle?: StyleProp<ViewStyle>;
  searchPlaceholder?: string;
  /** Also takes a value that is not in the list. */
  allowCustom?: boolean;
  customActionLabel?: string;
  /** The greatest length of such a value. */
  maxLength?: number;
}

/** One value out of a long list, found by searching. */
export function SearchableSelectField({
  label,
  options,
  value = '',
  onChange,
  onBlur,
  placeholder,
  showLabel = true,
  labelContent,
  required,
  error,
  disabled = false,
  compact = false,
  appearance,
  wrapperStyle,
  ...dialog
}: SearchableSelectFieldProps) {
  const [open, setOpen] = useState(false);
  // React allows a component to set its own state while rendering and renders again at once,
  // before the children. The check of `open` ends that loop, as the second pass finds it false.
  if (open && disabled) setOpen(false);

  // `||` also skips empty texts. A value without an option is shown as it is, which is how a
  // custom value appears; with no value and no placeholder, the label "Tỉnh" gives "Chọn tỉnh".
  const shown =
    options.find((option) => option.value === value)?.label ||
    value ||
    placeholder ||
    (showLabel ? `Chọn ${label.toLowerCase()}` : 'Chọn');
  const labelText =
    labelContent ?? (showLabel && <FieldLabel label={label} required={required} style={styles.label} />);

  return (
    <View style={wrapperStyle}>
      <FormRow label={labelText}>
        <Pressable
          role="button"
          aria-label={`${label}: ${shown}`}
          accessibilityHint="Mở danh sách lựa chọn"
          aria-expanded={open}
          aria-disabled={disabled}
          disabled={disabled}
          hitSlop={{ top: 2, bottom: 2 }}
          onPress={() => {
            // A text field of the form may still have the keyboard open, which would take space
            // from the list.
            Keyboard.dismiss();
            setOpen(true);
          }}
          style={({ pressed }) => [
            styles.field,
            compact && styles.compact,
            appearance === 'underline' && styles.tall,
            Boolean(error) && styles.failed,
            pressed && PRESSED,
            disabled && styles.disabled,
          ]}
        >
          <Text style={[styles.value, !value && styles.placeholder]}>{shown}</Text>
          <AppIcon name="chevron-down" size={18} color={COLORS.muted} />
        </Pressable>
      </FormRow>
      <FieldError text={error} />
      {open && (
        <SelectionDialog
          {...dialog}
          label={label}
          options={options}
          value={value}
          onClose={() => {
            setOpen(false);
            onBlur?.(value);
          }}
          onSelect={(chosen) => {
            // `onBlur` gets `chosen` because `value` still holds the old choice of this render,
            // even after `onChange`.
            setOpen(false);
            onChange(chosen);
            onBlur?.(chosen);
          }}
        />
      )}
    </View>
  );
}

/**
 * The field lists `compact` before `tall`, so a field with both gets the later height, 54.
 */
const styles = StyleSheet.create({
  label: { lineHeight: 20, color: APP_UI.muted, marginBottom: 0 }, // like the label of a text field in an account form
  field: {
    ...APP_SURFACE.input,
    minHeight: 52,
    paddingVertical: 8,
    paddingLeft: 14,
    paddingRight: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
  },
  compact: { minHeight: 44 },
  tall: { minHeight: 54 },
  failed: { borderColor: COLORS.danger },
  disabled: { opacity: 0.5 },
  value: { ...ACCOUNT_TYPOGRAPHY.value, color: COLORS.text, flex: 1 },
  placeholder: { color: COLORS.placeholder },
});
