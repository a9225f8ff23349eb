import { serverNow } from '@/core/api/serverClock';

/** The entry that a wallet has for each request that arrived. */
export interface WalletEntry {
  id: string;
  createdAt: string;
}

export interface SentRequest<Request> {
  request: Request;
  sentAt: number;
  /** The wallet's entries before the request was sent. */
  entriesThen: readonly WalletEntry[];
}

const CLOCKS_DIFFER_MS = 60_000;

export const sentNow = <Request>(request: Request, entriesThen: readonly WalletEntry[]): SentRequest<Request> => ({
  request,
  sentAt: serverNow(),
  entriesThen,
});

export const isSameRequest = <Request>(one: Request, other: Request): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

/**
 * Requests that got no answer: each may have arrived, or may still arrive. A request has arrived if the wallet has a
 * newer entry that matches it (`isEntryOf`). Each entry counts for one request only.
 */
export function createUnansweredRequests<Request, Entry extends WalletEntry>(
  isEntryOf: (entry: Entry, request: Request) => boolean,
) {
  let unanswered: SentRequest<Request>[] = [];
  let matched: string[] = [];

  /** Looks for the entry of a request. A found entry is marked, so that it counts for no other request. */
  const matchEntry = ({ request, sentAt, entriesThen }: SentRequest<Request>, entries: readonly Entry[]): boolean => {
    const own = entries.find(
      (entry) =>
        !matched.includes(entry.id) &&
        !entriesThen.some(({ id }) => id === entry.id) &&
        !(Date.parse(entry.createdAt) < sentAt - CLOCKS_DIFFER_MS) &&
        isEntryOf(entry, request),
    );
    if (own) matched.push(own.id);
    return own !== undefined;
  };

  return {
    isEmpty: () => unanswered.length === 0,

    /** The same request, sent again, is kept only once. */
    add(sent: SentRequest<Request>) {
      if (!unanswered.some(({ request }) => isSameRequest(request, sent.request))) unanswered.push(sent);
    },

    /** To be called when the server has answered this request. */
    settle(sent: SentRequest<Request>, entries: readonly Entry[]) {
      matchEntry(sent, entries);
      unanswered = unanswered.filter(({ request }) => !isSameRequest(request, sent.request));
    },

    /** Returns and forgets the requests that have an entry among these. With `only`, looks for that request alone. */
    takeArrived(entries: readonly Entry[], only?: Request): Request[] {
      const arrived = unanswered.filter(
        (sent) => (!only || isSameRequest(sent.request, only)) && matchEntry(sent, entries),
      );
      unanswered = unanswered.filter((sent) => !arrived.includes(sent));
      return arrived.map(({ request }) => request);
    },

    clear() {
      unanswered = [];
      matched = [];
    },
  };
}
