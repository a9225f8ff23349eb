import { StyleSheet } from 'react-native';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';

export const ticketStyles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  /** The short code of a ticket. */
  code: { ...APP_TEXT.muted, fontFamily: 'monospace' },
});
