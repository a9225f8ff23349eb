import { serverNow } from '@/core/api/serverClock';

/** What a wallet keeps of a request that has arrived. */
export interface WalletEntry {
  id: string;
  createdAt: string;
}

export interface SentRequest<Request> {
  request: Request;
  sentAt: number;
  /** What the wallet held before. */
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
 * Requests that were sent and not answered: each may have arrived, or arrive at any time. Only a newer entry of the wallet
 * that is like the request in all it says (`isEntryOf`) shows that it did, and each entry shows that of one request.
 */
export function createUnansweredRequests<Request, Entry extends WalletEntry>(
  isEntryOf: (entry: Entry, request: Request) => boolean,
) {
  let unanswered: SentRequest<Request>[] = [];
  let matched: string[] = [];

  const hasArrived = ({ request, sentAt, entriesThen }: SentRequest<Request>, entries: readonly Entry[]): boolean => {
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

    /** One that was sent again is still the same request. */
    add(sent: SentRequest<Request>) {
      if (!unanswered.some(({ request }) => isSameRequest(request, sent.request))) unanswered.push(sent);
    },

    /** It has been answered now. */
    settle(sent: SentRequest<Request>, entries: readonly Entry[]) {
      hasArrived(sent, entries);
      unanswered = unanswered.filter(({ request }) => !isSameRequest(request, sent.request));
    },

    /** Those that these entries show to have arrived, or `only` this one. Each is given out once. */
    takeArrived(entries: readonly Entry[], only?: Request): Request[] {
      const arrived = unanswered.filter(
        (sent) => (!only || isSameRequest(sent.request, only)) && hasArrived(sent, entries),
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
