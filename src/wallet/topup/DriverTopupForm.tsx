import { Keyboard, Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { toggled } from '@/ui/controls/toggled';
import { FieldError, FieldLabel } from '@/ui/forms/FormRow';
import { Input } from '@/ui/forms/Input';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { parseTopupAmount, TOPUP_PRESET_AMOUNTS } from './topupRules';

interface Props {
  amount: string;
  onAmountChange: (digits: string) => void;
  payForAnother: boolean;
  onPayForAnotherChange: (payForAnother: boolean) => void;
  content: string;
  onContentChange: (content: string) => void;
  disabled: boolean;
  amountError: string | null;
  contentError: string | null;
}

/** The amount of a transfer, and whose wallet it is for. */
export function DriverTopupForm({ amount, onAmountChange, payForAnother, disabled, ...form }: Props) {
  const amountField = useEntryInputFocus(!disabled);
  const choose = (preset: number) => {
    Keyboard.dismiss(); // Takes the focus from the field, so that a later tap selects the whole amount again.
    onAmountChange(String(preset));
  };
  return (
    <View style={styles.form}>
      <View>
        <FieldLabel label="Số tiền nạp" />
        <View style={styles.row}>
          <Input
            ref={amountField}
            aria-label="Số tiền nạp vào ví"
            money
            value={amount}
            onChangeText={onAmountChange}
            placeholder="100.000 – 2.000.000đ"
            editable={!disabled}
            wrapperStyle={styles.amount}
          />
          <PayForAnother checked={payForAnother} disabled={disabled} onChange={form.onPayForAnotherChange} />
        </View>
        <FieldError text={form.amountError ?? undefined} />
      </View>
      <View style={styles.presets}>
        {PRESET_GROUPS.map((presets) => (
          <View key={presets[0]} style={styles.presets}>
            {presets.map((preset) => (
              <Preset
                key={preset}
                amount={preset}
                selected={parseTopupAmount(amount) === preset}
                disabled={disabled}
                onPress={() => choose(preset)}
              />
            ))}
          </View>
        ))}
      </View>
      <View>
        {payForAnother && (
          <Input
            label="Nội dung chuyển khoản"
            value={form.content}
            onChangeText={(text) =>
              form.onContentChange(text.trimStart().replace(/\s+/g, ' ').slice(0, LONGEST_CONTENT))
            }
            placeholder="Mã tài xế + SĐT"
            autoCapitalize="characters"
            autoCorrect={false}
            editable={!disabled}
            wrapperStyle={styles.content}
          />
        )}
        <FieldError text={form.contentError ?? undefined} />
      </View>
    </View>
  );
}

const LONGEST_CONTENT = 40;
const MILLION = 1_000_000;

/** On small phones the presets take two rows, one with those below a million. */
const PRESET_GROUPS = [
  TOPUP_PRESET_AMOUNTS.filter((amount) => amount < MILLION),
  TOPUP_PRESET_AMOUNTS.filter((amount) => amount >= MILLION),
];

interface PayForAnotherProps {
  checked: boolean;
  disabled: boolean;
  onChange: (checked: boolean) => void;
}

const PayForAnother = ({ checked, disabled, onChange }: PayForAnotherProps) => (
  <Pressable
    role="checkbox"
    aria-checked={checked}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={() => onChange(!checked)}
    style={({ pressed }) => [styles.checkbox, disabled && styles.faded, pressed && PRESSED]}
  >
    <AppIcon name={checked ? 'checkbox' : 'square-outline'} size={22} color={checked ? COLORS.primary : COLORS.muted} />
    <Text style={APP_TEXT.body}>Nạp hộ</Text>
  </Pressable>
);

interface PresetProps {
  amount: number;
  selected: boolean;
  disabled: boolean;
  onPress: () => void;
}

const Preset = ({ amount, selected, disabled, onPress }: PresetProps) => (
  <Pressable
    role="button"
    {...toggled(selected)}
    aria-valuetext={formatCurrency(amount)} // Screen readers cannot read "200k".
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [
      styles.preset,
      selected && styles.selectedPreset,
      disabled && styles.faded,
      pressed && PRESSED,
    ]}
  >
    <Text style={[styles.presetText, selected && styles.selectedPresetText]}>
      {amount >= MILLION ? `${amount / MILLION} triệu` : `${amount / 1_000}k`}
    </Text>
  </Pressable>
);

const styles = StyleSheet.create({
  form: { gap: SPACING.md },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.md },
  amount: { flexGrow: 1, flexShrink: 1, flexBasis: 180, marginBottom: 0 },
  checkbox: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  presets: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  preset: {
    minHeight: 44,
    paddingHorizontal: SPACING.md,
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    borderWidth: 1,
    borderColor: APP_UI.inputBorder,
  },
  selectedPreset: { borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft },
  presetText: APP_TEXT.body,
  selectedPresetText: { color: APP_UI.link, fontWeight: FONT_WEIGHT.medium },
  content: { marginBottom: 0 },
  faded: { opacity: 0.5 },
});
