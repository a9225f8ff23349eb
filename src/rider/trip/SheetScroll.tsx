import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { SPACING } from '@/ui/theme/tokens';

/** What does not fit on the sheet scrolls under its handle. */
export const SheetScroll = ({ children }: { children: ReactNode }) => (
  <ScrollView
    nestedScrollEnabled
    keyboardShouldPersistTaps="handled"
    showsVerticalScrollIndicator={false}
    style={styles.area}
    contentContainerStyle={styles.content}
  >
    {children}
  </ScrollView>
);

const styles = StyleSheet.create({
  area: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACING.md, paddingHorizontal: SPACING.lg, paddingBottom: SPACING.lg },
});
