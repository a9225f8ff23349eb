import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { toggled } from '@/ui/controls/toggled';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

interface Props {
  /** Undefined until the driver's record is known. */
  online?: boolean;
  destinationActive: boolean;
  destinationBusy: boolean;
  destinationDisabled: boolean;
  onServices: () => void;
  onDestination: () => void;
}

export function DriverFunctionMenu({
  online,
  destinationActive,
  destinationBusy,
  destinationDisabled,
  onServices,
  onDestination,
}: Props) {
  return (
    <View style={styles.menu}>
      <FunctionRow icon="briefcase" title="Dịch vụ" onPress={onServices} />
      <View style={styles.divider} />
      <FunctionRow
        icon="navigate"
        title={destinationActive ? 'Tắt điều hướng' : 'Điều hướng'}
        hint={online === false && !destinationActive ? 'Bật hoạt động để sử dụng' : undefined}
        selected={destinationActive}
        busy={destinationBusy}
        disabled={destinationDisabled}
        onPress={onDestination}
      />
    </View>
  );
}

interface FunctionRowProps {
  icon: IconName;
  title: string;
  hint?: string;
  selected?: boolean;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

function FunctionRow({ icon, title, hint, selected, busy = false, disabled = false, onPress }: FunctionRowProps) {
  return (
    <Pressable
      role="button"
      aria-label={title}
      aria-disabled={disabled}
      aria-busy={busy}
      {...toggled(selected)}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, disabled && !busy && styles.disabled]}
    >
      <View style={APP_SURFACE.iconTile}>
        <AppIcon name={icon} size={20} color={APP_UI.link} />
      </View>
      <View style={styles.texts}>
        <Text style={APP_TEXT.body}>{title}</Text>
        {hint && <Text style={APP_TEXT.muted}>{hint}</Text>}
      </View>
      <View style={styles.end}>
        {busy ? (
          <ActivityIndicator size="small" color={COLORS.primary} />
        ) : (
          <AppIcon name="chevron-forward" size={17} color={COLORS.muted} />
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  menu: { ...APP_SURFACE.card, overflow: 'hidden' },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: COLORS.border },
  row: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingHorizontal: SPACING.lg,
    paddingVertical: 10,
  },
  pressed: { backgroundColor: COLORS.surfaceAlt },
  disabled: { opacity: 0.5 },
  texts: { flex: 1 },
  end: { width: 20, alignItems: 'center' },
});
