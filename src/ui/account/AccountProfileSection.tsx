import type { ReactNode } from 'react';
import { StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { APP_SURFACE } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { AccordionGroup } from './AccordionGroup';

/** The card of the personal-information screens, around a small heading and a plain section. */
export const ACCOUNT_PROFILE_CARD_STYLE = {
  backgroundColor: '#FFFFFF',
  borderRadius: 24,
  paddingHorizontal: 20,
  paddingTop: 22,
  paddingBottom: 14,
  shadowColor: '#223A66',
  shadowOffset: { width: 0, height: 6 },
  shadowOpacity: 0.04,
  shadowRadius: 18,
  elevation: 1,
} satisfies ViewStyle;

export const ACCOUNT_PROFILE_HEADING_STYLE = {
  fontSize: 12,
  fontWeight: '600',
  color: '#8DA0BB',
  marginBottom: 6,
} satisfies TextStyle;

interface Props {
  /** Without a border of its own. */
  presentation?: 'plain';
  modern?: boolean;
  children?: ReactNode;
}

/** Rows of profile data. */
export function AccountProfileSection({ modern = false, children }: Props) {
  return (
    <View style={[styles.plain, modern && APP_SURFACE.card]}>
      <AccordionGroup>{children}</AccordionGroup>
    </View>
  );
}

const styles = StyleSheet.create({ plain: { backgroundColor: COLORS.background, overflow: 'hidden' } });
