import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';
import { answerStatus, extractApiError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { ACTION_UNCONFIRMED_MESSAGE, actionWriteMayHaveCommitted } from '@/core/network/actionFailures';
import { runNetworkAction } from '@/core/network/networkAction';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAppActive } from '@/core/screen/useAppActive';
import { type RequestScope, useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';

/** Unclear: it may have been carried out, and only the wallet can tell. Unsent: nothing has left the phone. */
export type MoneyOutcome<Answer> =
  { kind: 'accepted'; answer: Answer } | { kind: 'refused' | 'unclear' | 'unsent'; message: string };

interface MoneyRequest<Answer> {
  isSending: boolean;
  /** Waits until the user is back to hear of it. */
  outcome: MoneyOutcome<Answer> | null;
}

interface Calls<Answer> {
  send(signal: AbortSignal): Promise<Answer>;
  /** Looks for the request in the wallet: without an answer it may have arrived all the same. Null: it is not there. */
  find(signal: AbortSignal): Promise<Answer | null>;
}

interface Texts {
  /** What the request is, for somebody who is on another page by now. */
  name: string;
  /** For a refusal without a reason. */
  failure: string;
}

/**
 * Asks the server for money, one request at a time. People look into their bank's app meanwhile, or leave the screen: what
 * has begun runs to its end, and until its outcome is taken nothing else is sent. A second request would ask twice.
 */
export function createMoneyRequest<Answer>(texts: Texts) {
  const none: MoneyRequest<Answer> = { isSending: false, outcome: null };
  const useRequest = create(() => none);
  const show = (request: MoneyRequest<Answer>) => useRequest.setState(request, true);
  let mayStillArrive = false; // one without an answer, whatever the wallet says by now
  let pagesInFront = 0;
  registerAccountCacheClearer(() => {
    mayStillArrive = false;
    show(none);
  });

  return {
    useRequest,

    /** Answers whether the server has accepted it. */
    async send(calls: Calls<Answer>): Promise<boolean> {
      const { isSending, outcome } = useRequest.getState();
      if (isSending || outcome) return false;
      const own = { isSending: true, outcome: null };
      show(own);
      const reached = await outcomeOf(calls, mayStillArrive, texts.failure);
      if (useRequest.getState() !== own) return false; // the account has changed

      const isAccepted = reached.kind === 'accepted';
      if (isAccepted || reached.kind === 'unclear') mayStillArrive = !isAccepted;
      if (isAccepted || pagesInFront > 0) {
        show({ isSending: false, outcome: reached });
      } else {
        show(none);
        void showQueuedAlert(texts.name, `${texts.name}: ${reached.message}`, { isCurrent: captureApiAuthSession() });
      }
      return isAccepted;
    },

    /**
     * Hands the outcome to the page in front, once the user is there or back: `tell` lets them know. An accepted request
     * waits until the page `isReady` to show it.
     */
    useOutcome(isReady: boolean, tell: (outcome: MoneyOutcome<Answer>, isCurrent: RequestScope) => void) {
      const begin = useFocusedRequestScope('money-outcome');
      const isActive = useAppActive();
      const { outcome } = useRequest();
      const canTell = isActive && (isReady || outcome?.kind !== 'accepted');

      useEffect(() => {
        if (!begin()) return;
        pagesInFront += 1;
        return () => {
          pagesInFront -= 1;
        };
      }, [begin]);

      const takeAndTell = useEffectEvent((isCurrent: RequestScope) => {
        const taken = useRequest.getState().outcome;
        if (!taken) return;
        show(none);
        tell(taken, isCurrent);
      });
      useEffect(() => {
        const isCurrent = canTell && outcome ? begin() : null;
        if (isCurrent) takeAndTell(isCurrent);
      }, [begin, canTell, outcome]);
    },
  };
}

async function outcomeOf<Answer>(
  { send, find }: Calls<Answer>,
  looksFirst: boolean,
  failureText: string,
): Promise<MoneyOutcome<Answer>> {
  const { signal } = new AbortController(); // nothing aborts it
  try {
    const run = async () => (looksFirst && (await find(signal))) || send(signal);
    return { kind: 'accepted', answer: await runNetworkAction(signal, run) };
  } catch (error) {
    if (!actionWriteMayHaveCommitted(signal)) return { kind: 'unsent', message: extractApiError(error, failureText) };
    if (!isOutcomeUnknown(error) && answerStatus(error) !== 408) {
      return { kind: 'refused', message: extractApiError(error, failureText) };
    }
    const answer = await find(new AbortController().signal).catch(() => null);
    return answer ? { kind: 'accepted', answer } : { kind: 'unclear', message: ACTION_UNCONFIRMED_MESSAGE };
  }
}
