import { useCallback, useEffect, useMemo, useRef } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import {
  endWhenLeaving,
  isOnScreen,
  type OwnVisit,
  type ScreenNavigation,
  startVisit,
  type Visit,
} from '@/core/screen/visit';

/**
 * Alerts for a screen with several steps. An alert is not shown any more once the user has left its step. `account` is
 * the account that the screen is for; null if nobody is signed in.
 */
export function useStepAlerts(navigation: ScreenNavigation, title: string, account: string | null = null) {
  const present = useRef<OwnVisit>(null);

  const endStep = useCallback(() => {
    present.current?.end();
    present.current = null;
  }, []);

  useEffect(() => endWhenLeaving('screen or app', navigation, endStep), [navigation, endStep]);

  return useMemo(() => {
    /** The visit of the present step. */
    const step = (): Visit => {
      present.current ??= startVisit(isOnScreen(navigation, account));
      return present.current;
    };
    /** Resolves when the user has closed the alert, or at once if there is no message. */
    const show = async (message: string | null, isCurrent = step().isCurrent, ownTitle = title) => {
      if (message) await showQueuedAlert(ownTitle, message, { isCurrent });
    };
    return { step, endStep, show };
  }, [navigation, title, account, endStep]);
}
