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
 * Alerts of a screen with several steps: one that the user has left behind is not shown any more. The screen belongs to
 * `account`, or to nobody.
 */
export function useStepAlerts(navigation: ScreenNavigation, title: string, account: string | null = null) {
  const present = useRef<OwnVisit>(null);

  const moveOn = useCallback(() => {
    present.current?.end();
    present.current = null;
  }, []);

  useEffect(() => endWhenLeaving('screen or app', navigation, moveOn), [navigation, moveOn]);

  return useMemo(() => {
    /** The visit of the present step. */
    const step = (): Visit => {
      present.current ??= startVisit(isOnScreen(navigation, account));
      return present.current;
    };
    /** Settles when the user has closed the alert, or when there is none to show. */
    const show = async (message: string | null, isCurrent = step().isCurrent, ownTitle = title) => {
      if (message) await showQueuedAlert(ownTitle, message, { isCurrent });
    };
    return { step, moveOn, show };
  }, [navigation, title, account, moveOn]);
}
