import { StyleSheet } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';

export const deliveryStyles = StyleSheet.create({
  root: { ...APP_SURFACE.page, flex: 1 },
  content: { ...FORM_CONTENT_STYLE, gap: 12 },
  card: { ...APP_SURFACE.card, padding: SPACING.lg, gap: 12 },
  /** A low card for a few lines of text. */
  briefCard: { ...APP_SURFACE.card, paddingHorizontal: SPACING.lg, paddingVertical: 8, gap: 1 },
  title: { ...APP_TEXT.heading, fontSize: 18, lineHeight: 26 },
  subtitle: APP_TEXT.heading,
  body: APP_TEXT.body,
  muted: APP_TEXT.muted,
  empty: { ...ACCOUNT_TYPOGRAPHY.empty, color: APP_UI.muted, textAlign: 'center' },
  error: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.danger },
  label: { ...ACCOUNT_TYPOGRAPHY.label, fontSize: 14, lineHeight: 20, color: APP_UI.muted },
  /** A label, its field and its error, one below the other. */
  field: { gap: 6 },
  input: {
    ...APP_TEXT.body,
    ...APP_SURFACE.input,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 10,
    textAlignVertical: 'center',
    ...NO_FOCUS_RING,
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  /** The last line of a card that can be pressed. */
  link: { ...ACCOUNT_TYPOGRAPHY.action, color: APP_UI.link, paddingTop: 6 },
});
