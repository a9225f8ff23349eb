import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useMemo, useRef } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { onAppState } from '@/platform/appState';

/**
 * Alerts of a screen with several steps: one that the user has left behind is not shown any more. The screen belongs to
 * the session of `token`, or to nobody's.
 */
export function useStepAlerts(navigation: { isFocused(): boolean }, title: string, token: string | null = null) {
  const step = useRef({});

  const moveOn = useCallback(() => {
    step.current = {};
  }, []);

  useFocusEffect(
    useCallback(() => {
      const stopWatchingApp = onAppState((state) => {
        if (state !== 'active') moveOn();
      });
      return () => {
        stopWatchingApp();
        moveOn();
      };
    }, [moveOn]),
  );

  return useMemo(() => {
    /** Gives the test whether the user is still where they are now. */
    const freshness = () => {
      const own = step.current;
      return () => own === step.current && navigation.isFocused() && useAuthStore.getState().token === token;
    };
    /** Settles when the user has closed the alert, or when there is none to show. */
    const show = async (message: string | null, isRelevant = freshness(), ownTitle = title) => {
      if (message) await showQueuedAlert(ownTitle, message, undefined, undefined, isRelevant);
    };
    return { moveOn, freshness, show };
  }, [navigation, title, token, moveOn]);
}
