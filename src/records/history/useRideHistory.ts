import { useCallback, useEffect, useRef, useState } from 'react';
import { useVisit } from '@/core/screen/useVisit';
import type { Visit } from '@/core/screen/visit';
import { useLatest } from '@/platform/useLatest';
import type { RideHistoryPage } from '@/rides/record/rideAnswers';

/** So many rides are asked for at once. */
export const HISTORY_PAGE_SIZE = 15;

/** For the lists: cards are drawn a few at a time, between two frames, and some screens ahead. */
export const HISTORY_LIST_PACE = { maxToRenderPerBatch: 2, updateCellsBatchingPeriod: 16, windowSize: 7 };

/** What is being read: the first page at a return to the screen, the same because the user asked, or the next page. */
type Reading = 'start' | 'refresh' | 'more';

interface Options {
  /** Another subject is another list; the screen then builds it anew. */
  subject: string;
  /** Answers one page: the first one without a cursor. */
  readPage: (cursor: string | undefined, signal: AbortSignal) => Promise<RideHistoryPage>;
  onFailure?: (error: unknown, reading: Reading, isCurrent: () => boolean) => void;
}

const NOTHING: RideHistoryPage = { rides: [], nextCursor: null };

/**
 * The rides of a history, page by page. Each return to the screen reads the first page again; what is shown stays until
 * it is there.
 */
export function useRideHistory(options: Options) {
  const begin = useVisit(options.subject);
  const [list, setList] = useState(NOTHING);
  const [reading, setReading] = useState<Reading | null>('start');
  const [wasRead, setWasRead] = useState(false);
  const [failure, setFailure] = useState<{ error: unknown } | null>(null); // of the first page
  const [moreFailed, setMoreFailed] = useState(false);
  const latest = useLatest(options);
  const reached = useRef({ list: NOTHING, hasFailed: false }); // known before it is drawn: the list may ask at once
  const running = useRef<{ visit: Visit; reading: Reading; endWasReached: boolean }>(null);

  const read = useCallback(
    async (what: Reading, before: RideHistoryPage = NOTHING): Promise<void> => {
      const visit = begin();
      if (!visit) return;
      const own = { visit, reading: what, endWasReached: false };
      running.current = own;
      setReading(what);
      reached.current.hasFailed = false;
      setMoreFailed(false);
      if (what !== 'more') setFailure(null);

      const { readPage, onFailure } = latest.current;
      let next: RideHistoryPage | null = null;
      try {
        next = await readOn(before, (cursor) => readPage(cursor, visit.signal));
      } catch (error) {
        if (!visit.isCurrent()) return;
        if (what === 'more') setMoreFailed(true);
        else setFailure({ error });
        onFailure?.(error, what, visit.isCurrent);
      }
      if (!visit.isCurrent()) return;
      running.current = null;
      reached.current = next
        ? { list: next, hasFailed: false }
        : { list: reached.current.list, hasFailed: what === 'more' };
      setReading(null);
      setWasRead(true);
      setList(reached.current.list);
      if (next?.nextCursor && own.endWasReached) await read('more', next);
    },
    [begin, latest],
  );

  useEffect(() => void read('start'), [read]);

  /** For the end of the list: reads the next page, if there is one. After a failure only `retry` does. */
  const loadMore = useCallback(
    ({ retry = false } = {}) => {
      const { list, hasFailed } = reached.current;
      if (running.current?.visit.isCurrent()) {
        // The list tells its end only once. While a further page comes, it grows and tells it again.
        running.current.endWasReached = running.current.reading !== 'more';
      } else if (list.nextCursor !== null && (retry || !hasFailed)) {
        void read('more', list);
      }
    },
    [read],
  );
  const refresh = useCallback(() => void read('refresh'), [read]);

  return { rides: list.rides, reading, wasRead, failure, moreFailed, refresh, loadMore };
}

/** Reads on until something is added: a page may hold only rides that are already there, or none. */
async function readOn(
  before: RideHistoryPage,
  readPage: (cursor: string | undefined) => Promise<RideHistoryPage>,
): Promise<RideHistoryPage> {
  const rides = new Map(before.rides.map((ride) => [ride.id, ride]));
  let { nextCursor } = before;
  do {
    const page = await readPage(nextCursor ?? undefined);
    for (const ride of page.rides) if (!rides.has(ride.id)) rides.set(ride.id, ride);
    nextCursor = page.nextCursor === nextCursor ? null : page.nextCursor; // it would lead here again
  } while (rides.size === before.rides.length && nextCursor !== null);
  return { rides: [...rides.values()], nextCursor };
}
