/*
 * Reads the rider's rides page by page for one filter and one period, and draws them under month
 * headings. The pages from `usePagedList` form one flat array, which `monthSections` groups again
 * whenever it grows, so a month that is spread over two pages still has one heading. Loading and
 * failure of the first page share one element, while the next page reports in the footer. The
 * scroll view inside the list is handed to `useRiderTabScrollReset`.
 */
import { useCallback, useMemo } from 'react';
import { ActivityIndicator, SectionList, StyleSheet, Text, View } from 'react-native';
import { usePagedList } from '@/core/screen/usePagedList';
import { PullToRefresh } from '@/platform/PullToRefresh';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { type Scrollable, useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { EMPTY_CONTENT_STYLE, SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { type HistoryMonth, monthSections } from './historyMonths';
import { HISTORY_LIST_PACE, HISTORY_PAGE_SIZE, listPageOf } from './historyPages';
import { periodRange, type RideHistoryFilter, type RideHistoryPeriod } from './historyPeriods';
import { NextPageFailed } from './NextPageFailed';
import { RiderActivityCard } from './RiderActivityCard';

interface Props {
  onRidePress: (ride: Ride) => void;
  filter?: RideHistoryFilter;
  period?: RideHistoryPeriod;
}

/**
 * The order belongs to the filter: it sets the order of the months only. Within a month the rides
 * stay as the server sent them.
 */
const TEXTS = {
  ALL: {
    order: 'newest',
    empty: 'Chưa có chuyến',
    failed: 'Không tải được lịch sử chuyến.',
    loading: 'Đang tải lịch sử chuyến',
  },
  SCHEDULED_OPEN: {
    order: 'oldest',
    empty: 'Chưa có lịch đặt trước đang mở',
    failed: 'Không tải được lịch đặt trước.',
    loading: 'Đang tải lịch đặt trước',
  },
} as const;

/** The rider's rides by month. */
export function RiderRideHistoryList({ onRidePress, filter = 'ALL', period = 'ALL' }: Props) {
  const texts = TEXTS[filter];
  // The subject joins filter and period, for example "ALL LAST_MONTH", as both decide which rides
  // are asked for.
  const {
    items: rides,
    wasRead,
    reading,
    failed,
    ...list
  } = usePagedList({
    subject: `${filter} ${period}`,
    // The range is worked out at each read, from the clock of the phone. For the period 'ALL' it
    // is an empty object, so neither `from` nor `to` is sent.
    readPage: async (cursor, { signal }) =>
      listPageOf(
        await rideService.riderHistory({ filter, take: HISTORY_PAGE_SIZE, cursor, ...periodRange(period) }, signal),
      ),
    failureText: texts.failed,
  });
  // `texts` is one of the constant objects in `TEXTS`, so it changes only with the filter, and the
  // months are not grouped again at every drawing.
  const months = useMemo(() => monthSections(rides, texts.order), [rides, texts]);
  const scrollView = useScrollReset();

  // Used in three places: alone before the first answer, above the rides if the first page failed,
  // and instead of the empty text if there are no rides either.
  const start = (
    <LoadingOrFailed
      failed={failed !== null}
      retrying={reading !== null}
      onRetry={list.refresh}
      text={list.failure ?? texts.failed}
      label={texts.loading}
    />
  );
  // After a failed first read the list is drawn even without rides, so that it can also be pulled
  // down to try again.
  if (!wasRead && !failed) return start;
  // With a period chosen, an empty list does not mean that the rider has no rides at all, so the
  // text speaks of the period.
  const empty = period === 'ALL' ? texts.empty : 'Không có chuyến trong thời gian đã chọn';
  return (
    <SectionList
      ref={scrollView}
      sections={months}
      {...HISTORY_LIST_PACE}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <RiderActivityCard ride={item} onPress={onRidePress} />}
      renderSectionHeader={renderSectionHeader}
      stickySectionHeadersEnabled={false}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={list.refresh} />}
      ListHeaderComponent={rides.length > 0 && failed === 'start' ? start : undefined}
      ListEmptyComponent={failed === 'start' ? start : <EmptyState compact textOnly title={empty} />}
      ListFooterComponent={
        <Footer isLoading={reading === 'more'} hasFailed={failed === 'more'} onRetry={list.loadMore} />
      }
      onEndReached={list.onEndReached}
      onEndReachedThreshold={0.35}
      contentContainerStyle={[styles.content, rides.length === 0 && EMPTY_CONTENT_STYLE]}
    />
  );
}

/** A `SectionList` has no method to scroll to its top, but the scroll view inside it has. */
function useScrollReset() {
  const attach = useRiderTabScrollReset();
  // React calls a ref with null and then with the list whenever the function itself changes.
  // `useCallback` prevents that at each drawing. When the list goes away, null is passed on, so
  // that no scroll view is held that is gone.
  return useCallback(
    (list: SectionList<Ride, HistoryMonth<Ride>> | null) =>
      attach((list?.getScrollResponder() as unknown as Scrollable | undefined) ?? null),
    [attach],
  );
}

/**
 * Rides without a date are in a month with an empty title; they are shown without a heading.
 */
export const renderSectionHeader = ({ section }: { section: Pick<HistoryMonth<Ride>, 'title'> }) =>
  section.title ? (
    <View style={styles.month}>
      <RiderGlyph name="calendar-outline" size={16} color={RIDER_PAGE.muted} />
      <Text role="heading" aria-level={2} style={styles.monthTitle}>
        {section.title}
      </Text>
    </View>
  ) : null;

interface FooterProps {
  isLoading: boolean;
  hasFailed: boolean;
  onRetry: () => void;
}

function Footer({ isLoading, hasFailed, onRetry }: FooterProps) {
  // Loading comes before failure, so the spinner and the button to try again are never there
  // together.
  if (isLoading) return <ActivityIndicator aria-label="Đang tải thêm" color={COLORS.primary} />;
  return hasFailed && <NextPageFailed onRetry={onRetry} />;
}

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, paddingHorizontal: SPACING.xl, paddingTop: 0 },
  month: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingVertical: SPACING.sm },
  monthTitle: { ...APP_TEXT.muted, flexShrink: 1, fontWeight: '600' },
});
