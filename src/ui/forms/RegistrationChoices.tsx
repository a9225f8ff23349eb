import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { FieldError, FormRow, RequiredMark } from './FormRow';

export interface ChoiceOption {
  key: string;
  label: string;
}

interface RegistrationChoicesProps {
  label: string;
  showLabel?: boolean;
  /** Replaces the label and its required mark. */
  labelContent?: ReactNode;
  required?: boolean;
  /** Key of the chosen option. */
  value?: string | null;
  options: readonly ChoiceOption[];
  onChange: (key: string) => void;
  error?: string;
  disabled?: boolean;
  compact?: boolean;
  /** The label above the chips instead of beside them. */
  stacked?: boolean;
  singleRow?: boolean;
}

/** One choice out of a few, as chips. */
export function RegistrationChoices({
  label,
  showLabel = true,
  labelContent,
  required = true,
  value,
  options,
  onChange,
  error,
  disabled = false,
  compact = false,
  stacked = false,
  singleRow = false,
}: RegistrationChoicesProps) {
  const labelText =
    labelContent ??
    (showLabel && (
      <Text style={styles.label}>
        {label}
        <RequiredMark required={required} keepWithLabel />
      </Text>
    ));

  return (
    <View>
      <FormRow label={labelText} stacked={stacked}>
        <View
          role="radiogroup"
          aria-label={label}
          style={[styles.chips, compact && styles.compactChips, singleRow && styles.singleRow]}
        >
          {options.map((option) => {
            const selected = option.key === value;
            return (
              <Pressable
                key={option.key}
                role="radio"
                aria-label={option.label}
                aria-checked={selected}
                aria-disabled={disabled}
                disabled={disabled}
                hitSlop={{ top: 2, bottom: 2 }}
                onPress={() => onChange(option.key)}
                style={({ pressed }) => [
                  styles.chip,
                  compact && styles.compactChip,
                  singleRow && styles.sharedChip,
                  Boolean(error) && styles.failed,
                  selected && styles.selected,
                  pressed && PRESSED,
                  disabled && styles.disabled,
                ]}
              >
                <Text style={[styles.text, compact && styles.compactText, selected && styles.selectedText]}>
                  {option.label}
                </Text>
              </Pressable>
            );
          })}
        </View>
      </FormRow>
      <FieldError text={error} />
    </View>
  );
}

const styles = StyleSheet.create({
  label: { ...ACCOUNT_TYPOGRAPHY.label, color: COLORS.text },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  compactChips: { gap: 6 },
  singleRow: { flexWrap: 'nowrap' },
  chip: {
    ...APP_SURFACE.input,
    flexGrow: 1,
    flexBasis: '40%',
    minHeight: 44,
    paddingVertical: 10,
    paddingHorizontal: 8,
    justifyContent: 'center',
  },
  compactChip: { flexGrow: 0, flexBasis: 'auto', maxWidth: 88, paddingVertical: 6, paddingHorizontal: 10 },
  sharedChip: { flexGrow: 1, flexShrink: 1, flexBasis: 0, minWidth: 0, maxWidth: '100%' },
  selected: { borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft },
  failed: { borderColor: COLORS.danger },
  disabled: { opacity: 0.5 },
  text: { ...ACCOUNT_TYPOGRAPHY.body, ...APP_TEXT.body, textAlign: 'center' },
  compactText: { fontSize: 14, lineHeight: 20 },
  selectedText: { color: APP_UI.link },
});
