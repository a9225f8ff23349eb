import { useFocusEffect } from '@react-navigation/native';
import type { AxiosError } from 'axios';
import { useCallback, useRef, useState } from 'react';
import { appState, onAppState } from '@/platform/appState';
import { actionConnectionMessage, alertDismissalOf, isActionConnectionFailure } from '../network/actionFailures';
import { createNetworkAction } from '../network/networkAction';
import { showQueuedAlert } from '../popups/queuedAlert';
import { useFocusedRequestScope } from './useFocusedRequestScope';
import { type OwnVisit, startVisit, type Visit } from './visit';

export interface ScreenActionContext extends Visit {
  /** Calls `navigate`, only once, and starts no other action while the user is leaving the screen. */
  leave(navigate: () => void): void;
}

interface ScreenAction {
  visit: OwnVisit;
  isLeaving: boolean;
  isDone: boolean;
}

interface ScreenActionOptions {
  /** The action also runs while nobody is signed in. */
  allowAnonymous?: boolean;
  /**
   * The requests of the action wait for the connection. If one fails without it, an alert tells the user. The action
   * ends when the app leaves the foreground.
   */
  networkAware?: boolean;
}

/**
 * Runs the user's actions on a screen, one at a time: a press during another action does nothing. An action ends when
 * the user leaves the screen, and when its `subject` changes, such as a ride's id.
 */
export function useScreenAction(
  subject: unknown,
  { allowAnonymous = false, networkAware = false }: ScreenActionOptions = {},
) {
  const begin = useFocusedRequestScope(subject, allowAnonymous);
  const latest = useRef<ScreenAction>(null);
  const [busy, setBusy] = useState(false);

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: another `begin` is another visit of the screen
    useCallback(() => {
      setBusy(false);
      const abort = () => {
        latest.current?.visit.end();
        latest.current = null;
      };
      const onLeavingApp = () => {
        abort();
        setBusy(false);
      };
      const stopListening = networkAware && onAppState((state) => state !== 'active' && onLeavingApp());
      return () => {
        if (stopListening) stopListening();
        abort();
      };
    }, [begin, networkAware]),
  );

  const isBusy = useCallback(() => Boolean(latest.current && !latest.current.isDone), []);

  const run = useCallback(
    async (task: (context: ScreenActionContext) => unknown): Promise<void> => {
      const isInScope = begin();
      if (!isInScope || isBusy()) return;

      const visit = startVisit(isInScope);
      const { signal } = visit;
      const action: ScreenAction = { visit, isLeaving: false, isDone: false };
      const isLatest = () => latest.current === action && visit.isCurrent();
      const isCurrent = () => isLatest() && !action.isDone;
      const leave = (navigate: () => void) => {
        if (!isCurrent() || action.isLeaving) return;
        action.isLeaving = true;
        try {
          navigate();
        } catch (error) {
          action.isLeaving = false;
          throw error;
        }
      };

      latest.current = action;
      setBusy(true);
      const network = networkAware ? createNetworkAction(signal) : null;
      try {
        await task({ signal, isCurrent, leave });
      } catch (error) {
        if (!isCurrent()) return;
        if (!network || !isActionConnectionFailure(error)) throw error;
        await network.afterFailure(error).catch(() => {}); // fails if the action is aborted
        if (isCurrent()) explainConnectionFailure(error, isLatest);
      } finally {
        network?.dispose();
        if (latest.current === action && !action.isLeaving) {
          action.isDone = true;
          setBusy(false);
        }
      }
    },
    [begin, isBusy, networkAware],
  );

  return { busy, isBusy, run };
}

function explainConnectionFailure(error: AxiosError, isRelevant: () => boolean) {
  const text = actionConnectionMessage(error, true) ?? undefined;
  const dismissOn = alertDismissalOf(error);
  const isCurrent = () => isRelevant() && !dismissOn?.aborted && appState() === 'active';
  showQueuedAlert('Chưa thực hiện được', text, { isCurrent, dismissOn });
}
