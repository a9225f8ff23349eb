import { StyleSheet } from 'react-native';
import { COLORS } from '@/ui/theme/tokens';

/** The heading of the cards on a trip sheet: a title, and opposite it what opens from the card. */
export const tripSheetStyles = StyleSheet.create({
  title: {
    flexShrink: 1,
    fontSize: 17,
    lineHeight: 24,
    fontWeight: '600',
    letterSpacing: -0.3,
    color: COLORS.textStrong,
  },
  heading: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 10,
  },
});
