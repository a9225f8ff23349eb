import { useEffect, useEffectEvent } from 'react';
import { create } from 'zustand';
import { answerStatus, extractApiError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { ACTION_UNCONFIRMED_MESSAGE, actionWriteMayHaveCommitted } from '@/core/network/actionFailures';
import { runNetworkAction } from '@/core/network/networkAction';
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

/**
 * Asks the server for money, one request at a time. People look into their bank's app meanwhile, or leave the screen: what
 * has begun runs to its end, and until its outcome is taken nothing else is sent. A second request would ask twice.
 */
export function createMoneyRequest<Answer>(failureText: string) {
  const none: MoneyRequest<Answer> = { isSending: false, outcome: null };
  const useRequest = create(() => none);
  const show = (request: MoneyRequest<Answer>) => useRequest.setState(request, true);
  registerAccountCacheClearer(() => show(none));

  return {
    useRequest,

    async send(request: (signal: AbortSignal) => Promise<Answer>): Promise<void> {
      const { isSending, outcome } = useRequest.getState();
      if (isSending || outcome) return;
      const own = { isSending: true, outcome: null };
      show(own);
      const reached = await outcomeOf(request, failureText);
      if (useRequest.getState() === own) show({ isSending: false, outcome: reached }); // else the account has changed
    },

    /** Hands the outcome to a screen that `isReady`, once the user is there or back: `tell` lets them know. */
    useOutcome(isReady: boolean, tell: (outcome: MoneyOutcome<Answer>, isCurrent: RequestScope) => void) {
      const begin = useFocusedRequestScope('money-outcome');
      const isActive = useAppActive();
      const { outcome } = useRequest();
      const takeAndTell = useEffectEvent((isCurrent: RequestScope) => {
        const taken = useRequest.getState().outcome;
        if (!taken) return;
        show(none);
        tell(taken, isCurrent);
      });
      useEffect(() => {
        const isCurrent = isActive && isReady && outcome ? begin() : null;
        if (isCurrent) takeAndTell(isCurrent);
      }, [begin, isActive, isReady, outcome]);
    },
  };
}

async function outcomeOf<Answer>(
  request: (signal: AbortSignal) => Promise<Answer>,
  failureText: string,
): Promise<MoneyOutcome<Answer>> {
  const { signal } = new AbortController(); // nothing aborts it
  try {
    return { kind: 'accepted', answer: await runNetworkAction(signal, () => request(signal)) };
  } catch (error) {
    if (!actionWriteMayHaveCommitted(signal)) return { kind: 'unsent', message: extractApiError(error, failureText) };
    if (isOutcomeUnknown(error) || answerStatus(error) === 408) {
      return { kind: 'unclear', message: ACTION_UNCONFIRMED_MESSAGE };
    }
    return { kind: 'refused', message: extractApiError(error, failureText) };
  }
}
