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
  /** Whether the store shows that the action was carried out. If so, no failure is shown. */
  isDoneIn?: (state: DeliveryState) => boolean;
  /** Opens another screen after a success, if the user is still here. */
  openNext?: (result: Result) => void;
}

interface Failure extends Pick<Options<never>, 'isDoneIn'> {
  text: string;
}
const NONE: Failure = { text: '' };

/** How long an action waits for the store to be read again. On a poor connection that may take a minute. */
const LONGEST_WAIT_MS = 3_000;

/**
 * Runs the actions of the hub, one at a time, and reads the store again after each. A user who has left by then gets an
 * alert if the action fails.
 */
export function useHubAction(role: UserRole) {
  const { busy, run: runOnScreen } = useScreenAction(`${role}-deliveries`);
  const [failure, setFailure] = useState<Failure>(NONE);
  const wasDone = useDeliveryStore((state) => failure.isDoneIn?.(state) ?? false);
  const setError = useCallback((text: string) => setFailure({ text }), []);

  /** Returns whether the action was carried out. */
  const run = async <Result>(task: () => Promise<Result>, { isDoneIn, openNext }: Options<Result> = {}) => {
    let isDone = false;
    await runOnScreen(async ({ isCurrent, leave }) => {
      const isSameSession = captureApiAuthSession();
      setFailure(NONE);
      const outcome = await lastingRequest(task).then(done, failed);
      if (!isSameSession()) return;
      // also after a refusal, because the screen is outdated then
      const news = useDeliveryStore.getState().refresh(role);
      if ('result' in outcome || isDeliveryResultUncertain(outcome.error)) {
        await resolveWithin(news, LONGEST_WAIT_MS, undefined);
        if (!isSameSession()) return;
      }

      isDone = 'result' in outcome || (isDoneIn?.(useDeliveryStore.getState()) ?? false);
      if ('result' in outcome) {
        if (openNext && isCurrent()) leave(() => openNext(outcome.result));
      } else if (!isDone) {
        const text = deliveryFailureText(outcome.error, 'Chưa thực hiện được.') ?? '';
        if (isCurrent()) setFailure({ text, isDoneIn });
        else if (text) void showQueuedAlert('', text, { isCurrent: isSameSession });
      }
    });
    return isDone;
  };

  return { busy, run, error: wasDone ? '' : failure.text, setError };
}

export type HubAction = ReturnType<typeof useHubAction>;

const done = <Result>(result: Result) => ({ result });
const failed = (error: unknown) => ({ error });
