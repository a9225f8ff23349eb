import { Keyboard, Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { FieldLabel, useLargeText } from '@/ui/forms/FormRow';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';

interface Option {
  value: string;
  label: string;
  icon?: IconName;
}

interface Props {
  label: string;
  placeholder: string;
  value: string | null;
  options: Option[];
  open: boolean;
  disabled: boolean;
  error: boolean;
  onToggle: () => void;
  onSelect: (value: string) => void;
}

/** One value out of a short list, which opens right below the field. */
export function DropdownField(props: Props) {
  const { label, placeholder, value, options, open, disabled, error, onToggle, onSelect } = props;
  const isLargeText = useLargeText();
  const selected = options.find((option) => option.value === value);
  const shown = selected?.label ?? placeholder;

  const toggle = () => {
    Keyboard.dismiss();
    onToggle();
  };

  return (
    <View>
      <FieldLabel label={label} />
      <Pressable
        role="button"
        aria-label={`${label}: ${shown}`}
        aria-expanded={open}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={toggle}
        style={({ pressed }) => [
          styles.field,
          open && styles.open,
          error && styles.failed,
          disabled && styles.disabled,
          pressed && styles.pressed,
        ]}
      >
        {selected?.icon && <AppIcon name={selected.icon} size={20} color={APP_UI.link} />}
        <Text numberOfLines={isLargeText ? undefined : 1} style={[styles.value, !selected && styles.placeholder]}>
          {shown}
        </Text>
        <AppIcon name={open ? 'chevron-up' : 'chevron-down'} size={18} color={APP_UI.muted} />
      </Pressable>
      {open && !disabled && (
        <View style={styles.list}>
          {options.map((option, index) => (
            <OptionRow
              key={option.value}
              option={option}
              isSelected={option === selected}
              isLast={index === options.length - 1}
              onPress={() => onSelect(option.value)}
            />
          ))}
        </View>
      )}
    </View>
  );
}

interface OptionRowProps {
  option: Option;
  isSelected: boolean;
  isLast: boolean;
  onPress: () => void;
}

const OptionRow = ({ option: { label, icon }, isSelected, isLast, onPress }: OptionRowProps) => (
  <Pressable
    role="button"
    aria-label={label}
    aria-selected={isSelected}
    onPress={onPress}
    style={({ pressed }) => [
      styles.option,
      isLast && styles.lastOption,
      isSelected && styles.selectedOption,
      pressed && styles.pressed,
    ]}
  >
    {icon && <AppIcon name={icon} size={20} color={isSelected ? APP_UI.link : APP_UI.muted} />}
    <Text style={[styles.value, isSelected && styles.selectedLabel]}>{label}</Text>
    {isSelected && <AppIcon name="checkmark" size={18} color={APP_UI.link} />}
  </Pressable>
);

const row = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: SPACING.sm,
  paddingVertical: SPACING.sm,
  paddingHorizontal: 14,
} as const;

const styles = StyleSheet.create({
  field: { ...APP_SURFACE.input, ...row, minHeight: 52 },
  open: { borderColor: APP_UI.link, backgroundColor: APP_UI.page },
  failed: { borderColor: COLORS.danger },
  disabled: { borderColor: COLORS.borderSubtle, backgroundColor: COLORS.surfaceAlt },
  pressed: { opacity: 0.75 },
  value: { ...APP_TEXT.body, flex: 1 },
  placeholder: { color: COLORS.placeholder },
  list: { ...APP_SURFACE.card, marginTop: SPACING.xs, overflow: 'hidden' },
  option: {
    ...row,
    minHeight: 48,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  lastOption: { borderBottomWidth: 0 },
  selectedOption: { backgroundColor: APP_UI.blueSoft },
  selectedLabel: { color: APP_UI.link, fontWeight: FONT_WEIGHT.medium },
});
