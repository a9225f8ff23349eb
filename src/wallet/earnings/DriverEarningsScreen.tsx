import { FlatList, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { vietnamClock } from '@/core/text/vietnamDay';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { useLargeText } from '@/ui/forms/FormRow';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { DRIVER_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { EarningsEntry } from './driverEarningsService';
import { EarningsDayStrip, EarningsDayStripRoom } from './EarningsDayStrip';
import { EARNINGS_ENTRY_LABELS } from './earningsLabels';
import { useDriverEarnings } from './useDriverEarnings';

type Earnings = ReturnType<typeof useDriverEarnings>;

/** What a driver earned today, this week, and with each ride of the chosen day. */
export const DriverEarningsScreen = () => <EarningsPage key={useAuthStore(signedInAccount)} />;

function EarningsPage() {
  const { bottom } = useSafeAreaInsets();
  const earnings = useDriverEarnings();
  const { entries, page, selectedDate, loading, refreshing, error } = earnings;
  const isLoaded = !loading && error === null;
  const summary = <Summary {...earnings} />;
  const scrollsAll = useLargeText(); // With large text, a fixed summary would leave no room for the list.

  return (
    <>
      {!scrollsAll && <View style={styles.top}>{summary}</View>}
      <FlatList
        key={scrollsAll ? page : `${selectedDate}:${page}`} // A new key makes another page begin at its top.
        data={entries}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <EntryRow entry={item} />}
        initialNumToRender={20}
        windowSize={5}
        refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={earnings.refresh} />}
        ListHeaderComponent={
          <>
            {scrollsAll && summary}
            {!isLoaded && !refreshing && <LoadingOrFailed failed={error !== null} onRetry={earnings.refresh} />}
          </>
        }
        ListEmptyComponent={isLoaded ? <EmptyState textOnly title="Chưa có thu nhập được hiển thị" /> : undefined}
        ListFooterComponent={earnings.totalPages > 1 ? <Pager {...earnings} /> : undefined}
        contentContainerStyle={[
          styles.list,
          entries.length === 0 && isLoaded && styles.empty,
          { paddingBottom: SPACING.xxl + bottom },
        ]}
      />
    </>
  );
}

const Summary = ({ data, error, selectedDate, selectDate }: Earnings) => (
  <View style={styles.summary}>
    {!data && error === null && <EarningsDayStripRoom />}
    {data && data.days.length > 0 && (
      <EarningsDayStrip days={data.days} selected={selectedDate} onSelect={selectDate} />
    )}
    <View style={styles.totals}>
      <Total label="Hôm nay" amount={data?.todayVnd} />
      <Total label="Tuần này" amount={data?.weekVnd} />
    </View>
  </View>
);

function Total({ label, amount }: { label: string; amount: number | null | undefined }) {
  const { fontScale = 1 } = useWindowDimensions();
  return (
    <View style={[styles.total, { minWidth: LEAST_TOTAL_WIDTH * Math.min(2, fontScale) }]}>
      <Text style={APP_TEXT.muted}>{label}</Text>
      <Text style={styles.totalAmount}>{amount == null ? '—' : formatCurrency(amount)}</Text>
    </View>
  );
}

const LEAST_TOTAL_WIDTH = 164; // Two totals fit beside each other on small phones, unless the text is large.

const EntryRow = ({ entry: { kind, occurredAt, amountVnd } }: { entry: EarningsEntry }) => (
  <View style={styles.row}>
    <View style={styles.what}>
      {EARNINGS_ENTRY_LABELS[kind] && <Text style={APP_TEXT.body}>{EARNINGS_ENTRY_LABELS[kind]}</Text>}
      <Text style={APP_TEXT.muted}>{vietnamClock(occurredAt)}</Text>
    </View>
    {amountVnd == null ? (
      <Text style={[styles.amount, styles.unknown]}>—</Text>
    ) : (
      <Text style={[styles.amount, amountVnd < 0 && styles.taken]}>
        {(amountVnd < 0 ? '' : '+') + formatCurrency(amountVnd)}
      </Text>
    )}
  </View>
);

const Pager = ({ page, totalPages, loading, selectPage }: Earnings) => (
  <View style={styles.pager}>
    <Button title="Trước" variant="text" disabled={loading || page <= 1} onPress={() => selectPage(page - 1)} />
    <Text style={APP_TEXT.muted}>{`${page}/${totalPages}`}</Text>
    <Button title="Tiếp" variant="text" disabled={loading || page >= totalPages} onPress={() => selectPage(page + 1)} />
  </View>
);

const styles = StyleSheet.create({
  top: { ...DRIVER_CONTENT_STYLE, paddingBottom: 0 },
  summary: { gap: SPACING.sm },
  totals: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  total: { ...APP_SURFACE.card, flexGrow: 1, flexBasis: 0, padding: SPACING.md },
  totalAmount: { ...APP_TEXT.amount, fontSize: 20, lineHeight: 28, fontVariant: ['tabular-nums'] },
  list: { ...DRIVER_CONTENT_STYLE, flexGrow: 1 },
  empty: { justifyContent: 'center' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    paddingVertical: SPACING.md,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: APP_UI.border,
  },
  what: { flex: 1 },
  amount: {
    ...APP_TEXT.body,
    maxWidth: '55%',
    fontWeight: FONT_WEIGHT.semibold,
    fontVariant: ['tabular-nums'],
    textAlign: 'right',
    color: APP_UI.green,
  },
  taken: { color: COLORS.danger },
  unknown: { color: COLORS.muted },
  pager: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACING.lg },
});
