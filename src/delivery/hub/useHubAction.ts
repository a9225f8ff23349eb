import { useCallback, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import type { UserRole } from '@/core/config/appVariant';
import { lastingRequest } from '@/core/network/lastingRequest';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useScreenAction } from '@/core/screen/useScreenAction';
import { resolveWithin } from '@/platform/resolveWithin';
import { deliveryFailureText, isDeliveryResultUncertain } from '../store/deliveryFailures';
import type { DeliveryState } from '../store/deliveryState';
import { useDeliveryStore } from '../store/deliveryStore';

interface Options<Result> {
  /** Whether what the server tells of the parcels shows that it was done: then no failure is left to tell. */
  isDoneIn?: (state: DeliveryState) => boolean;
  /** Leaves for another screen. */
  leadOn?: (result: Result) => void;
}

interface Failure extends Pick<Options<never>, 'isDoneIn'> {
  text: string;
}
const NONE: Failure = { text: '' };

/** So long an action waits for the news that follow it: on a poor line they may take a minute. */
const LONGEST_WAIT_MS = 3_000;

/**
 * Carries out what the user wants of the hub, one thing at a time, and reads the store anew. Whoever leaves before a
 * failure hears of it all the same.
 */
export function useHubAction(role: UserRole) {
  const { busy, run: runOnScreen } = useScreenAction(`${role}-deliveries`);
  const [failure, setFailure] = useState<Failure>(NONE);
  const wasDone = useDeliveryStore((state) => failure.isDoneIn?.(state) ?? false);
  const explain = useCallback((text: string) => setFailure({ text }), []);

  /** True once it was done. */
  const run = async <Result>(task: () => Promise<Result>, { isDoneIn, leadOn }: Options<Result> = {}) => {
    let isDone = false;
    await runOnScreen(async ({ isCurrent, leave }) => {
      const isSameSession = captureApiAuthSession();
      setFailure(NONE);
      const outcome = await lastingRequest(task).then(done, failed);
      if (!isSameSession()) return;
      const news = useDeliveryStore.getState().refresh(role); // also after a refusal: the screen shows what is no longer true
      if ('result' in outcome || isDeliveryResultUncertain(outcome.error)) {
        await resolveWithin(news, LONGEST_WAIT_MS, undefined);
        if (!isSameSession()) return;
      }

      isDone = 'result' in outcome || (isDoneIn?.(useDeliveryStore.getState()) ?? false);
      if ('result' in outcome) {
        if (leadOn && isCurrent()) leave(() => leadOn(outcome.result));
      } else if (!isDone) {
        const text = deliveryFailureText(outcome.error, 'Chưa thực hiện được.') ?? '';
        if (isCurrent()) setFailure({ text, isDoneIn });
        else if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
      }
    });
    return isDone;
  };

  return { busy, run, error: wasDone ? '' : failure.text, explain };
}

export type HubAction = ReturnType<typeof useHubAction>;

const done = <Result>(result: Result) => ({ result });
const failed = (error: unknown) => ({ error });
