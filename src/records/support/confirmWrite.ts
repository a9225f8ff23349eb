import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { ACTION_UNCONFIRMED_MESSAGE, markActionConnectionFailure } from '@/core/network/actionFailures';
import { readTicket, type SupportTicket } from './supportRecords';

export const ticketPath = (ticketId: string, below = '') => `/support/${pathId(ticketId)}${below}`;

/**
 * What a write has made; null of `send` is an answer that does not say so (`unusable`). Without a usable answer, `findIn`
 * looks for its result in the ticket. Fails as the write did when it is not there.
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
    markActionConnectionFailure(failure); // it has not arrived, and the network notice is gone since the ticket was read
    throw failure;
  });
}

/** Asked for once; null when nobody can tell. */
async function readBack(ticketId: string): Promise<SupportTicket | null> {
  try {
    const options = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
    return readTicket((await apiClient.get<unknown>(ticketPath(ticketId), options)).data);
  } catch {
    return null;
  }
}
