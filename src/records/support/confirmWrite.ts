import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { ACTION_UNCONFIRMED_MESSAGE, markActionConnectionFailure } from '@/core/network/actionFailures';
import { readTicket, type SupportTicket } from './supportRecords';

export const ticketPath = (ticketId: string, below = '') => `/support/${pathId(ticketId)}${below}`;

/**
 * Sends a write to a ticket, and returns what it has made. `send` returns null if the answer does not say that;
 * `unusable` is the error for this case. Without a usable answer, `findIn` looks for the result in the ticket. If it is
 * not there, the error of the write is thrown.
 */
export function confirmWrite<Result extends object>(
  ticketId: string,
  send: () => Promise<Result | null>,
  findIn: (ticket: SupportTicket) => Result | null | undefined,
  unusable: string,
): Promise<Result> {
  const sendAndRead = async () => {
    const result = await send();
    if (!result) throw new Error(unusable);
    return result;
  };
  const lookUp = async () => {
    const ticket = await readBack(ticketId);
    return ticket && (findIn(ticket) ?? 'notDone');
  };
  return sendConfirmed(sendAndRead, { lookUp, unconfirmedText: ACTION_UNCONFIRMED_MESSAGE }).catch((failure) => {
    // The ticket could be read, so the network notice is gone: the caller has to tell the user of the failure.
    markActionConnectionFailure(failure);
    throw failure;
  });
}

/** Reads the ticket, without another try. Null if that fails. */
async function readBack(ticketId: string): Promise<SupportTicket | null> {
  try {
    const options = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
    return readTicket((await apiClient.get<unknown>(ticketPath(ticketId), options)).data);
  } catch {
    return null;
  }
}
