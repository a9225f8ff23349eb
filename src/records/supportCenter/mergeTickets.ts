import type { SupportTicket } from '../support/supportRecords';

/** The list with a further page: what it already holds stays in place, as the page has it now. */
export function mergeTickets(shown: SupportTicket[], page: SupportTicket[]): SupportTicket[] {
  const tickets = new Map([...shown, ...page].map((ticket) => [ticket.id, ticket]));
  return [...tickets.values()];
}

export const withNewTicket = (shown: SupportTicket[], ticket: SupportTicket): SupportTicket[] => [
  ticket,
  ...shown.filter(({ id }) => id !== ticket.id),
];
