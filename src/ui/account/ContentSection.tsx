/*
 * Stacks an optional section title above a card that holds the given children, and offers the
 * title as a component of its own.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { UI_STYLES } from '../theme/accountStyles';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';

interface Props {
  title?: string;
  /** The look of a content card. */
  modern?: boolean;
  contentStyle?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A card with a title above it. */
export function ContentSection({ title, modern, contentStyle, children }: Props) {
  // Later styles win: `contentStyle` overrides the modern card, which overrides the base section.
  // An empty title draws no title row.
  return (
    <View style={styles.column}>
      {title ? <SectionTitle title={title} /> : null}
      <View style={[UI_STYLES.section, modern && APP_SURFACE.card, contentStyle]}>{children}</View>
    </View>
  );
}

/**
 * Announced to screen readers as a level 2 heading.
 */
export function SectionTitle({ title }: { title: string }) {
  return (
    <View style={styles.titleRow}>
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 8 },
  titleRow: { flexDirection: 'row' },
  title: { ...ACCOUNT_TYPOGRAPHY.section, flex: 1, color: COLORS.text },
});
