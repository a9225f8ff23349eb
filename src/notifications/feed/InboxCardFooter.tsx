/*
 * Draws a date on the left and a link-like label with an arrow on the right. It handles no presses
 * itself, so the card around it has to.
 */
import { StyleSheet, Text, View } from 'react-native';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_TEXT } from '@/ui/theme/appTheme';

/** The last row of the rider's cards: the date, and "Xem chi tiết". */
export function InboxCardFooter({ date }: { date: string }) {
  return (
    <View style={styles.row}>
      <Text style={styles.date}>{date}</Text>
      <View style={styles.more}>
        <Text style={styles.moreText}>Xem chi tiết</Text>
        <RiderGlyph name="arrow-forward" size={14} color={RIDER_PAGE.blue} />
      </View>
    </View>
  );
}

/**
 * The row may wrap: with a narrow card or large text, the label moves below the date instead of
 * being squeezed.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: 4 },
  date: APP_TEXT.muted,
  more: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  moreText: { ...APP_TEXT.muted, fontWeight: '500', color: RIDER_PAGE.blue },
});
