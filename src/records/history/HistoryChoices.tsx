import { Pressable, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/platform/alert';
import { AppIcon } from '@/ui/controls/AppIcon';
import { HEADER_MAX_TEXT_SCALE } from '@/ui/headers/headerAppearance';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';
import { HISTORY_PERIODS, type RideHistoryFilter, type RideHistoryPeriod } from './historyPeriods';

interface Props {
  filter: RideHistoryFilter;
  onFilter: (filter: RideHistoryFilter) => void;
  period: RideHistoryPeriod;
  onPeriod: (period: RideHistoryPeriod) => void;
}

const FILTERS: { key: RideHistoryFilter; label: string }[] = [
  { key: 'ALL', label: 'Tất cả chuyến' },
  { key: 'SCHEDULED_OPEN', label: 'Lịch đặt trước' },
];

/**
 * The choice of the rides in the list below. It does not scroll with the list, so its text grows only so far that there
 * is room for the list.
 */
export const HistoryChoices = ({ filter, onFilter, period, onPeriod }: Props) => (
  <View style={styles.choices}>
    <View style={styles.toolbar}>
      <Text role="heading" aria-level={1} maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.title}>
        Lịch sử chuyến
      </Text>
      {filter === 'ALL' && <PeriodButton period={period} onPeriod={onPeriod} />}
    </View>
    <View role="tablist" style={styles.filters}>
      {FILTERS.map(({ key, label }) => {
        const isChosen = key === filter;
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={isChosen}
            onPress={() => onFilter(key)}
            style={({ pressed }) => [styles.filter, isChosen && styles.chosen, pressed && PRESSED]}
          >
            <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={[styles.label, isChosen && styles.chosenLabel]}>
              {label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  </View>
);

function PeriodButton({ period, onPeriod }: Pick<Props, 'period' | 'onPeriod'>) {
  const label = HISTORY_PERIODS.find(({ key }) => key === period)?.label;
  const choose = () => {
    const buttons = HISTORY_PERIODS.map(({ key, label }) => ({ text: label, onPress: () => onPeriod(key) }));
    showAlert('Lọc thời gian', undefined, { buttons, cancelable: true });
  };
  return (
    <Pressable
      role="button"
      aria-label={`Lọc thời gian. ${label}`}
      onPress={choose}
      style={({ pressed }) => [styles.period, pressed && PRESSED]}
    >
      <RiderGlyph name="options" size={16} color={RIDER_PAGE.blue} />
      <Text maxFontSizeMultiplier={HEADER_MAX_TEXT_SCALE} style={styles.label}>
        {label}
      </Text>
      <AppIcon name="chevron-down" size={14} color={RIDER_PAGE.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  choices: { gap: SPACING.md, paddingHorizontal: SPACING.xl, paddingVertical: SPACING.md },
  toolbar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'space-between',
    gap: SPACING.sm,
    minHeight: 44, // also without the button
  },
  title: { ...APP_TEXT.heading, fontSize: 18, color: RIDER_PAGE.ink },
  period: {
    ...APP_SURFACE.input,
    flexShrink: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: SPACING.md,
    borderRadius: 22,
  },
  filters: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  filter: {
    flexGrow: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACING.md,
    borderRadius: RADIUS.pill,
  },
  chosen: { backgroundColor: RIDER_PAGE.lavender },
  label: { ...APP_TEXT.body, flexShrink: 1, color: RIDER_PAGE.muted },
  chosenLabel: { fontWeight: FONT_WEIGHT.semibold, color: RIDER_PAGE.blue },
});
