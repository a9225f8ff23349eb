import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { ContentSection } from '@/ui/account/ContentSection';
import { AppIcon } from '@/ui/controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

interface Props {
  title: string;
  /** Set if there is more than the section shows. */
  onViewAll?: () => void;
  children: ReactNode;
}

export const ReferralWalletSection = ({ title, onViewAll, children }: Props) => (
  <ContentSection title={title} modern>
    {children}
    {onViewAll && (
      <Pressable
        role="button"
        aria-label={`Xem tất cả ${title.toLowerCase()}`}
        onPress={onViewAll}
        style={({ pressed }) => [styles.all, pressed && PRESSED]}
      >
        <Text style={styles.allText}>Xem tất cả</Text>
        <AppIcon name="chevron-forward" size={17} color={COLORS.primary} />
      </Pressable>
    )}
  </ContentSection>
);

const styles = StyleSheet.create({
  all: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: SPACING.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  allText: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.primary },
});
