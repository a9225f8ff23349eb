import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { VietnamDay } from '@/core/text/vietnamDay';
import { toggled } from '@/ui/controls/toggled';
import { useLargeText } from '@/ui/forms/FormRow';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { weekdayLabel } from './earningsLabels';

interface Props {
  /** Monday first. */
  days: { date: VietnamDay }[];
  selected: VietnamDay | null;
  onSelect: (date: VietnamDay) => void;
}

/** The days of the week as buttons. */
export function EarningsDayStrip({ days, selected, onSelect }: Props) {
  const largeText = useLargeText();
  return (
    <View style={styles.strip}>
      {days.map(({ date }) => {
        const weekday = weekdayLabel(date);
        const [, month, day] = date.split('-');
        const isSelected = date === selected;
        return (
          <Pressable
            key={date}
            role="button"
            aria-label={`${weekday} ${day}/${month}`}
            {...toggled(isSelected)}
            onPress={() => onSelect(date)}
            style={({ pressed }) => [
              styles.day,
              largeText && styles.wideDay,
              isSelected && styles.selectedDay,
              pressed && styles.pressed,
            ]}
          >
            <Text style={[APP_TEXT.muted, isSelected && styles.selectedText]}>{weekday}</Text>
            <Text style={[styles.date, isSelected && styles.selectedText]}>{`${day}/${month}`}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const WEEK = [1, 2, 3, 4, 5, 6, 7];

/** An empty strip, shown until the days are read, so that the content below does not move. */
export function EarningsDayStripRoom() {
  const largeText = useLargeText();
  return (
    <View aria-hidden style={styles.strip}>
      {WEEK.map((day) => (
        <View key={day} style={[styles.day, largeText && styles.wideDay]}>
          <Text style={APP_TEXT.muted}> </Text>
          <Text style={styles.date}> </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { ...APP_SURFACE.card, flexDirection: 'row', flexWrap: 'wrap', padding: SPACING.xs },
  day: {
    flex: 1,
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.button,
  },
  wideDay: { flexGrow: 1, flexShrink: 0, flexBasis: '25%' }, // With large text, the seven days take two rows.
  selectedDay: { backgroundColor: APP_UI.blueSoft },
  selectedText: { color: APP_UI.link, fontWeight: FONT_WEIGHT.medium },
  date: { fontSize: 13, lineHeight: 19, color: APP_UI.ink, fontVariant: ['tabular-nums'] },
  pressed: { opacity: 0.7 },
});
