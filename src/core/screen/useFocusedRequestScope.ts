import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useCallback, useLayoutEffect, useMemo } from 'react';
import { useAuthStore } from '../session/authStore';

/** Whether the request it guards may still act on the screen. */
export type RequestScope = () => boolean;

/** The screen between two changes of its subject, session or focus. */
interface Visit {
  identity: unknown;
  token: string | null;
  isFocused: boolean;
  /** Another one after each mount: a request does not outlive its screen, even if that comes back. */
  opening: object | null;
}

/**
 * For a screen: `begin()` gives the scope of one request, or null when the screen may not start any. A scope ends for
 * good when the screen loses the focus or closes, and when its subject (`identity`) or the session changes. `begin`
 * itself changes then, too: an effect that depends on it starts over on the way back.
 */
export function useFocusedRequestScope(identity: unknown, allowAnonymous = false): () => RequestScope | null {
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const token = useAuthStore((state) => state.token);
  const visit = useMemo<Visit>(() => ({ identity, token, isFocused, opening: null }), [identity, token, isFocused]);

  useLayoutEffect(() => {
    const close = () => {
      visit.opening = null;
    };
    visit.opening = {};
    const stopListening = navigation.addListener('blur', close);
    return () => {
      stopListening();
      close();
    };
  }, [navigation, visit]);

  return useCallback(() => {
    const { opening } = visit;
    if (!opening || !visit.isFocused || !(visit.token || allowAnonymous)) return null;
    const isCurrent = () =>
      visit.opening === opening && navigation.isFocused() && useAuthStore.getState().token === visit.token;
    return isCurrent() ? isCurrent : null;
  }, [allowAnonymous, navigation, visit]);
}
