import { StyleSheet } from 'react-native';
import { ACCOUNT_TYPOGRAPHY } from './appTheme';
import { COLORS, RADIUS } from './tokens';

/** What account, list and form screens share. */
export const UI_STYLES = StyleSheet.create({
  section: {
    backgroundColor: COLORS.background,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    overflow: 'hidden',
  },
  row: { minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 14 },
  walletActionSize: { width: 112, paddingHorizontal: 12, paddingVertical: 8, borderWidth: 1 },
  secondaryAction: {
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
  secondaryActionText: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.text },
  tabs: {
    flexDirection: 'row',
    backgroundColor: COLORS.background,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  tab: {
    flex: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderBottomWidth: 2,
    borderBottomColor: 'transparent',
  },
  tabSelected: { borderBottomColor: COLORS.primary },
  tabText: { ...ACCOUNT_TYPOGRAPHY.body, color: COLORS.muted },
  tabTextSelected: { fontWeight: '500', color: COLORS.primary },
});
