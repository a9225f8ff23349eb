import { useCallback, useEffect, useState } from 'react';
import { toApiFailure, useApiFailure } from '@/core/api/apiFailure';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';
import { mergeTickets, withNewTicket } from './mergeTickets';

type Reading = 'start' | 'refresh' | 'more';

/** What was asked about one ride, read anew at each visit of the page. */
export function useRideTickets(rideId: string) {
  const begin = useVisit(rideId);
  const [tickets, setTickets] = useState<SupportTicket[]>([]);
  const [nextCursor, setNextCursor] = useState<string | null>(null);
  const [reading, setReading] = useState<Reading | null>('start');
  const [failure, setFailure] = useApiFailure();

  const read = useCallback(
    async (kind: Reading, cursor?: string) => {
      const visit = begin(); // an earlier reading ends
      if (!visit) return;
      const { isCurrent } = visit;
      setReading(kind);
      setFailure(null);
      try {
        const page = await supportService.listRide(rideId, cursor);
        if (!isCurrent()) return;
        setTickets((shown) => (cursor ? mergeTickets(shown, page.tickets) : page.tickets));
        setNextCursor(page.nextCursor);
      } catch (error) {
        if (!isCurrent()) return;
        const failed = toApiFailure(error, 'Không tải được yêu cầu hỗ trợ.');
        setFailure(failed);
        if (failed.message) void showQueuedAlert('Chưa tải được yêu cầu', failed.message, { isCurrent });
      }
      setReading(null);
    },
    [begin, rideId, setFailure],
  );

  useEffect(() => {
    setTickets([]);
    setNextCursor(null);
    void read('start');
  }, [read]);

  return {
    tickets,
    reading,
    failed: failure !== null,
    hasMore: nextCursor !== null,
    refresh: () => read('refresh'),
    retry: () => read('start'),
    loadMore() {
      if (nextCursor && !reading) void read('more', nextCursor);
    },
    /** Puts a new ticket on top. A page that is on its way may not know it, and is asked for anew. */
    add(ticket: SupportTicket) {
      setTickets((shown) => withNewTicket(shown, ticket));
      if (reading) void read('start');
      else setFailure(null);
    },
  };
}

export type RideTickets = ReturnType<typeof useRideTickets>;
