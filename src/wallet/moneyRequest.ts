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

/** Unclear: it may have been carried out, and only the wallet can tell. Unsent: nothing has left the phone. */
export type MoneyOutcome<Wallet> =
  { kind: 'accepted'; wallet: Wallet } | { kind: 'refused' | 'unclear' | 'unsent'; message: string };

/** Earlier requests whose outcome was unclear are in the wallet by now. */
interface Arrival<Request, Wallet> {
  kind: 'arrived';
  wallet: Wallet;
  requests: Request[];
}

interface MoneyRequest<Wallet> {
  isSending: boolean;
  /** Waits until the user is back to hear of it. */
  outcome: MoneyOutcome<Wallet> | null;
}

interface Rules<Request, Wallet, Entry extends WalletEntry> {
  /** What the request is, for somebody who is on another page by now. */
  name: string;
  /** For a refusal without a reason. */
  failure: string;
  /** Answers with the wallet, or with what is new in it. */
  send(request: Request, signal: AbortSignal): Promise<Wallet>;
  /** The wallet as it stands at this moment. */
  read(signal: AbortSignal): Promise<Wallet>;
  entriesOf(wallet: Wallet): readonly Entry[];
  /** Whether all that the entry says is as in the request. */
  isEntryOf(entry: Entry, request: Request): boolean;
  /** Why another request has to wait, with this wallet and after these earlier ones that have just turned up in it. */
  obstacle(wallet: Wallet, arrived: Request[]): string | null;
}

/**
 * Asks the server for money, one request at a time. People look into their bank's app meanwhile, or leave the screen: what
 * has begun runs to its end, and until its outcome is taken nothing else is sent. A second request would ask twice.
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

  /** Looks into the wallet first while an earlier request may still arrive. */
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
    const { signal } = new AbortController(); // nothing aborts it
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

    /** From a page that shows this `wallet`. Answers whether the server has accepted the request. */
    async send(request: Request, wallet: Wallet): Promise<boolean> {
      const { isSending, outcome } = useRequest.getState();
      if (isSending || outcome) return false;
      const own = { isSending: true, outcome: null };
      const isCurrent = () => useRequest.getState() === own; // until the account changes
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
     * Hands the outcome to the page in front, once the user is there or back: `tell` lets them know. An accepted request
     * waits until the page has its `wallet`, which may also show that earlier ones have arrived.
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
