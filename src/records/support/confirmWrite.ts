import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { markActionConnectionFailure, wasNeverSent } from '@/core/network/actionFailures';
import { isUncertainWrite } from '@/rides/service/rideTransition';
import { readTicket, type SupportTicket } from './supportRecords';

export const ticketPath = (ticketId: string, below = '') => `/support/${pathId(ticketId)}${below}`;

/**
 * What a write has made; null of `send` is an answer that does not say so. Without a usable answer the write may have been
 * carried out all the same: then `findIn` looks for its result in the ticket. Fails as the write did when it is not there.
 */
export async function confirmWrite<Result>(
  ticketId: string,
  send: () => Promise<Result | null>,
  findIn: (ticket: SupportTicket) => Result | null | undefined,
  unconfirmedText: string,
): Promise<Result> {
  let failure: unknown = new Error(unconfirmedText);
  try {
    const result = await send();
    if (result) return result;
  } catch (error) {
    if (!isUncertainWrite(error)) throw error;
    failure = error;
  }
  const ticket = await readBack(ticketId);
  const result = ticket && findIn(ticket);
  if (result) return result;
  markActionConnectionFailure(failure, !ticket && !wasNeverSent(failure)); // reading the ticket has ended the network notice
  throw failure;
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
