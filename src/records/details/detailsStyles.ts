/*
 * Styles shared by the parts of the ride details, so that their cards and small headings look
 * alike.
 */
import { StyleSheet } from 'react-native';
import { APP_SURFACE, APP_UI } from '@/ui/theme/appTheme';
import { FONT_SIZE, SPACING } from '@/ui/theme/tokens';

export const detailsStyles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  /** A small heading in capitals. */
  eyebrow: { fontSize: FONT_SIZE.caption, lineHeight: 18, fontWeight: '600', letterSpacing: 0.4, color: APP_UI.muted },
});
