import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { RequiredMark } from './FormRow';

interface KycSectionCardProps {
  title?: string;
  completed?: boolean;
  /** A plain group below a dividing line, instead of a card. */
  flat?: boolean;
  /** The fields keep their look but take no touch. */
  interactionDisabled?: boolean;
  children?: ReactNode;
}

/** A titled section of a form. */
export function KycSectionCard({
  title,
  completed = false,
  flat = false,
  interactionDisabled = false,
  children,
}: KycSectionCardProps) {
  return (
    <View style={flat ? styles.group : styles.card} pointerEvents={interactionDisabled ? 'none' : 'auto'}>
      {title ? (
        <View style={[styles.titleRow, flat && styles.divided]}>
          {completed && (
            <Text role="img" aria-label="Đã hoàn tất" style={styles.tick}>
              ✓
            </Text>
          )}
          <Text role="heading" aria-level={2} style={styles.title}>
            {title}
          </Text>
        </View>
      ) : null}
      {children}
    </View>
  );
}

interface AccountEditHeadingProps {
  title: string;
  required?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function AccountEditHeading({ title, required, style }: AccountEditHeadingProps) {
  return (
    <View style={[styles.heading, style]}>
      <Text role="heading" aria-level={2} style={styles.headingText}>
        {title}
        <RequiredMark required={required} />
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, paddingHorizontal: 16, paddingTop: 16, paddingBottom: 10, marginBottom: 14 },
  group: { marginBottom: 10 },
  titleRow: { flexDirection: 'row', alignItems: 'center', gap: 7, marginBottom: 12 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: APP_UI.border, paddingTop: 12 },
  tick: { fontSize: 18, fontWeight: '700', color: COLORS.primaryPressed },
  title: { ...ACCOUNT_TYPOGRAPHY.section, ...APP_TEXT.heading, flexShrink: 1 },
  heading: { marginBottom: 8 },
  headingText: { ...APP_TEXT.heading, fontWeight: '400', textAlign: 'left' },
});
