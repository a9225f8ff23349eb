import { useCallback, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { resolveWithin } from '@/core/api/resolveWithin';
import type { UserRole } from '@/core/config/appVariant';
import { lastingRequest } from '@/core/network/lastingRequest';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { deliveryFailureText } from '../store/deliveryFailures';
import { useDeliveryStore } from '../store/deliveryStore';

interface Options<Result> {
  /** The order that the task is to bring. Once the driver has it, no failure is left to tell. */
  wanted?: string;
  /** Leaves for another screen. */
  leadOn?: (result: Result) => void;
}

interface Failure {
  text: string;
  wanted?: string;
}
const NONE: Failure = { text: '' };

/** So long the next action waits for the news of this one: on a poor line they may take a minute. */
const LONGEST_WAIT_MS = 3_000;

/**
 * Carries out what the user wants of the hub, one thing at a time, and reads the store anew. Whoever leaves before a
 * failure hears of it all the same.
 */
export function useHubAction(role: UserRole) {
  const { busy, run: runOnScreen } = useScreenAction(`${role}-deliveries`);
  const [failure, setFailure] = useState<Failure>(NONE);
  const wasDone = useDeliveryStore(({ run }) => Boolean(run?.orders.some(({ id }) => id === failure.wanted)));
  const explain = useCallback((text: string) => setFailure({ text }), []);

  const run = <Result>(task: () => Promise<Result>, { wanted, leadOn }: Options<Result> = {}) =>
    runOnScreen(async ({ isCurrent, leave }) => {
      const isSameSession = captureApiAuthSession();
      const { refresh } = useDeliveryStore.getState();
      setFailure(NONE);
      let result: Result;
      try {
        result = await lastingRequest(task);
      } catch (failure) {
        if (!isSameSession()) return;
        void refresh(role); // it may have been done, or the screen shows what is no longer true
        const text = deliveryFailureText(failure, 'Chưa thực hiện được.') ?? '';
        if (isCurrent()) setFailure({ text, wanted });
        else if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
        return;
      }
      if (!isSameSession()) return;
      await resolveWithin(refresh(role), LONGEST_WAIT_MS, undefined);
      if (leadOn && isCurrent()) leave(() => leadOn(result));
    });

  return { busy, run, error: wasDone ? '' : failure.text, explain };
}

export type HubAction = ReturnType<typeof useHubAction>;
