import { useState } from 'react';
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
    alertTitle: 'Chưa tải được yêu cầu',
  });

  const add = (ticket: SupportTicket) => {
    list.add(ticket);
    setArrived(ticket);
  };
  return { ...list, add, arrived };
}

export interface RideTickets extends PagedList<SupportTicket> {
  /** The last one that the user has sent from here. */
  arrived: SupportTicket | null;
}
