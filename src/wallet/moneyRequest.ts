import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';
import { extractApiError, wasRefused } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { registerOutgoingClearer } from '@/core/api/memoryReadCache';
import { ACTION_UNCONFIRMED_MESSAGE, actionWriteMayHaveCommitted } from '@/core/network/actionFailures';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { createUnansweredRequests, type SentRequest, sentNow, type WalletEntry } from './unansweredRequests';

/** Unclear: the server may have carried out the request; only the wallet can tell. Unsent: it never left the phone. */
export type MoneyOutcome<Wallet> =
  { kind: 'accepted'; wallet: Wallet } | { kind: 'refused' | 'unclear' | 'unsent'; message: string };

/** Earlier requests whose outcome was unclear have turned up in the wallet. */
interface Arrival<Request, Wallet> {
  kind: 'arrived';
  wallet: Wallet;
  requests: Request[];
}

interface MoneyRequest<Wallet> {
  isSending: boolean;
  /** The result, until the page has shown it to the user. */
  outcome: MoneyOutcome<Wallet> | null;
}

interface Rules<Request, Wallet, Entry extends WalletEntry> {
  /** Names the request in alerts on other pages. */
  name: string;
  /** Shown if a refusal gives no reason. */
  failure: string;
  /** Returns the wallet, or only its new entries. */
  send(request: Request, signal: AbortSignal): Promise<Wallet>;
  /** Reads the wallet without a cache or retries. */
  read(signal: AbortSignal): Promise<Wallet>;
  entriesOf(wallet: Wallet): readonly Entry[];
  /** Whether the entry matches the request in every field that both have. */
  isEntryOf(entry: Entry, request: Request): boolean;
  /**
   * Why no other request may be sent now, or null. `arrived`: earlier requests that have just turned up in this wallet.
   */
  obstacle(wallet: Wallet, arrived: Request[]): string | null;
}

/**
 * Sends requests for money, one at a time: a second request would ask for the money twice. The request goes on if the
 * user opens their bank's app or leaves the screen. The next one has to wait until the page has shown the outcome.
 */
export function createMoneyRequest<Request, Wallet, Entry extends WalletEntry>(rules: Rules<Request, Wallet, Entry>) {
  const none: MoneyRequest<Wallet> = { isSending: false, outcome: null };
  const useRequest = create(() => none);
  const show = (request: MoneyRequest<Wallet>) => useRequest.setState(request, true);
  const unanswered = createUnansweredRequests(rules.isEntryOf);
  let pagesInFront = 0;
  registerOutgoingClearer(() => {
    unanswered.clear();
    show(none);
  });

  /** If an earlier request is still unanswered, first looks in the wallet whether it has arrived. */
  const sendOnce = async (sent: SentRequest<Request>, signal: AbortSignal): Promise<MoneyOutcome<Wallet>> => {
    if (!unanswered.isEmpty()) {
      const wallet = await rules.read(signal);
      const entries = rules.entriesOf(wallet);
      if (unanswered.takeArrived(entries, sent.request).length > 0) return { kind: 'accepted', wallet };
      const message = rules.obstacle(wallet, unanswered.takeArrived(entries));
      if (message) return { kind: 'refused', message };
    }
    const wallet = await rules.send(sent.request, signal);
    unanswered.settle(sent, rules.entriesOf(wallet));
    return { kind: 'accepted', wallet };
  };

  const outcomeOf = async (sent: SentRequest<Request>, isCurrent: () => boolean): Promise<MoneyOutcome<Wallet>> => {
    const { signal } = new AbortController(); // Leaving the page does not abort the request.
    try {
      return await runNetworkAction(signal, () => sendOnce(sent, signal));
    } catch (error) {
      const message = extractApiError(error, rules.failure);
      if (!actionWriteMayHaveCommitted(signal)) return { kind: 'unsent', message };
      if (wasRefused(error)) return { kind: 'refused', message };
    }
    const wallet = await rules.read(new AbortController().signal).catch(() => null);
    if (isCurrent()) unanswered.add(sent);
    return wallet && unanswered.takeArrived(rules.entriesOf(wallet), sent.request).length > 0
      ? { kind: 'accepted', wallet }
      : { kind: 'unclear', message: ACTION_UNCONFIRMED_MESSAGE };
  };

  return {
    useRequest,

    /** `wallet` is what the page shows now. Returns whether the server has accepted the request. */
    async send(request: Request, wallet: Wallet): Promise<boolean> {
      const { isSending, outcome } = useRequest.getState();
      if (isSending || outcome) return false;
      const own = { isSending: true, outcome: null };
      const isCurrent = () => useRequest.getState() === own; // False once the account has changed.
      show(own);
      const reached = await outcomeOf(sentNow(request, rules.entriesOf(wallet)), isCurrent);
      if (!isCurrent()) return false;

      const isAccepted = reached.kind === 'accepted';
      if (isAccepted || pagesInFront > 0) {
        show({ isSending: false, outcome: reached });
      } else {
        show(none);
        void showQueuedAlert(rules.name, `${rules.name}: ${reached.message}`, { isCurrent: captureApiAuthSession() });
      }
      return isAccepted;
    },

    /**
     * Calls `tell` with the outcome while the page and the app are in front. If the request was accepted, this waits
     * until the page has read its `wallet`. Each new `wallet` is also searched for earlier requests without an answer.
     */
    useOutcome(
      wallet: Wallet | null,
      tell: (outcome: MoneyOutcome<Wallet> | Arrival<Request, Wallet>, isCurrent: RequestScope) => void,
    ) {
      const begin = useFocusedRequestScope('money-outcome');
      const isActive = useAppActive();
      const request = useRequest();
      const canTell = isActive && !request.isSending && (wallet !== null || request.outcome?.kind !== 'accepted');

      useEffect(() => {
        if (!begin()) return;
        pagesInFront += 1;
        return () => {
          pagesInFront -= 1;
        };
      }, [begin]);

      const takeAndTell = useEffectEvent((isCurrent: RequestScope) => {
        const { outcome } = useRequest.getState();
        if (outcome) {
          show(none);
          return tell(outcome, isCurrent);
        }
        if (!wallet) return;
        const requests = unanswered.takeArrived(rules.entriesOf(wallet));
        if (requests.length > 0) tell({ kind: 'arrived', wallet, requests }, isCurrent);
      });
      // biome-ignore lint/correctness/useExhaustiveDependencies: each outcome is told, and each wallet looked into
      useEffect(() => {
        const isCurrent = canTell ? begin() : null;
        if (isCurrent) takeAndTell(isCurrent);
      }, [begin, canTell, request, wallet]);
    },
  };
}
