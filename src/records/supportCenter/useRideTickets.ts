import { useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { type PagedList, usePagedList } from '@/core/screen/usePagedList';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';

/** What was asked about one ride. An alert tells a failed reading. */
export function useRideTickets(rideId: string) {
  const [arrived, setArrived] = useState<SupportTicket | null>(null);
  const list = usePagedList({
    subject: rideId,
    async readPage(cursor) {
      const { tickets, nextCursor } = await supportService.listRide(rideId, cursor);
      return { items: tickets, nextCursor };
    },
    failureText: 'Không tải được yêu cầu hỗ trợ.',
    onFailure({ message }, isCurrent) {
      if (message) void showQueuedAlert('Chưa tải được yêu cầu', message, { isCurrent });
    },
  });

  /** Shows a new ticket. A page that is on its way may not know it. */
  const add = (ticket: SupportTicket) => {
    list.add(ticket);
    setArrived(ticket);
    if (list.reading || list.failure) void list.readAgain();
  };
  return { ...list, add, arrived };
}

export interface RideTickets extends PagedList<SupportTicket> {
  /** The last one that the user has sent from here. */
  arrived: SupportTicket | null;
}
