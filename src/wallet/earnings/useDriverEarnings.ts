import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { type ApiFailure, toApiFailure } from '@/core/api/apiFailure';
import { serverNow } from '@/core/api/serverClock';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { useVisit } from '@/core/screen/useVisit';
import { endOfVietnamDay, type VietnamDay } from '@/core/text/vietnamDay';
import { type DriverEarningsPage, driverEarningsService } from './driverEarningsService';
import { createEarningsPageCache } from './earningsPageCache';

interface Selection {
  /** Undefined means today, also after midnight. */
  date?: VietnamDay;
  page: number;
}

interface Shown {
  selection: Selection;
  /** The last answer. Its sums and days stay on the screen while another day is being read. */
  data: DriverEarningsPage | null;
  loading: boolean;
  refreshing: boolean;
  error: ApiFailure | null;
}

const TODAY: Selection = { page: 1 };
const AT_FIRST: Shown = { selection: TODAY, data: null, loading: true, refreshing: false, error: null };

/** Waits a little beyond midnight: the server's clock may be behind, and its sums must be those of the new day. */
const CLOCK_MARGIN_MS = 2_000;

/**
 * A driver's earnings. Each return to the screen or the app shows today; then the driver can choose another day. At
 * midnight the page is read again.
 */
export function useDriverEarnings() {
  const isActive = useAppActive();
  const begin = useVisit(isActive);
  const [cache] = useState(createEarningsPageCache);
  const [shown, setShown] = useState(AT_FIRST);

  const load = useCallback(
    async (selection: Selection, isRefresh = false) => {
      const visit = begin();
      if (!visit) return;
      const show = (change: Partial<Shown>) => setShown((before) => ({ ...before, ...change }));
      const ended = { loading: false, refreshing: false };
      if (isRefresh) cache.clear();
      const known = selection.page === 1 ? cache.get(selection.date) : null;
      if (known) return show({ ...ended, selection, data: known, error: null });

      show({ selection, loading: true, refreshing: isRefresh, error: null });
      try {
        const data = await driverEarningsService.list(selection, visit.signal);
        if (!visit.isCurrent()) return;
        cache.keep(data);
        show({ ...ended, selection: { date: data.date, page: data.page }, data });
      } catch (failure) {
        if (!visit.isCurrent()) return;
        const error = toApiFailure(failure, 'Không tải được thu nhập.');
        show({ ...ended, error });
        const { isCurrent } = visit;
        if (error.message) void showQueuedAlert('Chưa tải được thu nhập', error.message, { isCurrent });
      }
    },
    [begin, cache],
  );

  useEffect(() => {
    if (isActive) void load(TODAY);
  }, [isActive, load]);

  const { selection, data, loading, refreshing, error } = shown;

  const today = data?.today;
  const onNewDay = useEffectEvent(() => {
    const isNewWeek = data?.days.at(-1)?.date === today; // The chosen day is not in the new week.
    load(selection.date === today || isNewWeek ? TODAY : selection);
  });
  useEffect(() => {
    if (!isActive || !today) return;
    const timer = setTimeout(onNewDay, endOfVietnamDay(today) + CLOCK_MARGIN_MS - serverNow());
    return () => clearTimeout(timer);
  }, [isActive, today]);

  const selectedDate = selection.date ?? data?.date ?? null;
  const isSelectionRead = data !== null && data.date === selectedDate && data.page === selection.page;
  return {
    data,
    selectedDate,
    entries: isSelectionRead ? data.entries : [],
    page: selection.page,
    totalPages: isSelectionRead ? data.totalPages : 1,
    loading,
    refreshing,
    error,
    selectDate(date: VietnamDay) {
      const isOnItsWay = loading && selection.date === date && selection.page === 1;
      if (!isOnItsWay) void load({ date, page: 1 });
    },
    selectPage: (page: number) => load({ ...selection, page }),
    refresh: () => load({ ...selection, page: 1 }, true),
  };
}
