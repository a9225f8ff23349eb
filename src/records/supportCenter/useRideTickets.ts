import { useState } from 'react';
import { type PagedList, usePagedList } from '@/core/screen/usePagedList';
import type { SupportTicket } from '../support/supportRecords';
import { supportService } from '../support/supportService';

/** The tickets about one ride. A failed reading shows an alert. */
export function useRideTickets(rideId: string) {
  const [arrived, setArrived] = useState<SupportTicket | null>(null);
  const list = usePagedList({
    subject: rideId,
    async readPage(cursor) {
      const { tickets, nextCursor } = await supportService.listRide(rideId, cursor);
      return { items: tickets, nextCursor };
    },
    failureText: 'Không tải được yêu cầu hỗ trợ.',
    alertTitle: 'Chưa tải được yêu cầu',
  });

  const add = (ticket: SupportTicket) => {
    list.add(ticket);
    setArrived(ticket);
  };
  return { ...list, add, arrived };
}

export interface RideTickets extends PagedList<SupportTicket> {
  /** The last ticket that the user has sent from this page. */
  arrived: SupportTicket | null;
}
