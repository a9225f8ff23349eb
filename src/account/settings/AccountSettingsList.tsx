import { StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

interface AccountSetting {
  key: string;
  icon: IconName;
  label: string;
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled: boolean;
}

interface Props {
  items: readonly AccountSetting[];
  presentation: 'sidebar';
  /** The icons stand on tiles. */
  modern?: boolean;
}

/** The switches for the settings of an account. */
export const AccountSettingsList = ({ items, modern = false }: Props) =>
  items.map(({ key, icon, label, ...choice }, index) => (
    <View key={key} style={[UI_STYLES.row, styles.row, index < items.length - 1 && styles.separated]}>
      <View style={modern && APP_SURFACE.iconTile}>
        <AppIcon name={icon} size={22} color={modern ? APP_UI.link : COLORS.muted} />
      </View>
      <Text style={styles.label}>{label}</Text>
      <AppSwitch aria-label={label} {...choice} />
    </View>
  ));

const styles = StyleSheet.create({
  row: { paddingHorizontal: SPACING.lg },
  separated: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: COLORS.border },
  label: { ...APP_TEXT.body, flex: 1 },
});
