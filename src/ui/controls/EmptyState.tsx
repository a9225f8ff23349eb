import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { ACCOUNT_TYPOGRAPHY } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { AppIcon, type IconName } from './AppIcon';

interface Props {
  title: string;
  description?: string;
  icon?: IconName;
  /** Only the message, in a quiet style. */
  textOnly?: boolean;
  compact?: boolean;
  danger?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** What a list shows when it has nothing to show. */
export function EmptyState({
  title,
  description,
  icon = 'sparkles-outline',
  textOnly = false,
  compact = false,
  danger = false,
  style,
}: Props) {
  return (
    <View style={[styles.block, compact && styles.compact, style]}>
      {textOnly ? null : (
        <View style={[styles.circle, danger && styles.dangerCircle]}>
          <AppIcon name={icon} size={26} color={danger ? COLORS.danger : COLORS.primaryPressed} />
        </View>
      )}
      <Text style={[styles.title, textOnly && styles.quietTitle, danger && styles.dangerTitle]}>{title}</Text>
      {description && !textOnly ? <Text style={styles.description}>{description}</Text> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 24, paddingVertical: 30 },
  compact: { paddingVertical: 18 },
  circle: {
    width: 56,
    height: 56,
    borderRadius: 28,
    marginBottom: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.primaryLight,
  },
  dangerCircle: { backgroundColor: COLORS.dangerBg },
  title: { ...ACCOUNT_TYPOGRAPHY.section, textAlign: 'center', color: COLORS.textStrong },
  quietTitle: { ...ACCOUNT_TYPOGRAPHY.empty, color: COLORS.muted },
  dangerTitle: { color: COLORS.danger },
  description: {
    maxWidth: 280,
    marginTop: 5,
    fontSize: 13,
    lineHeight: 19,
    textAlign: 'center',
    color: COLORS.muted,
  },
});
