import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useCallback, useLayoutEffect, useMemo } from 'react';
import { useAuthStore } from '../session/authStore';

/** Whether the request it guards may still act on the screen. */
export type RequestScope = () => boolean;

/**
 * For a screen: `begin()` gives the scope of one request, or null when the screen may not start any. A scope ends for
 * good when the screen loses the focus or closes, and when its subject (`identity`) or the session changes. `begin`
 * itself changes then, too: an effect that depends on it starts over on the way back.
 */
export function useFocusedRequestScope(identity: unknown, allowAnonymous = false): () => RequestScope | null {
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const token = useAuthStore((state) => state.token);
  const visit = useMemo(() => new Visit(identity, token, isFocused), [identity, token, isFocused]);

  useLayoutEffect(() => {
    visit.open();
    const stopListening = navigation.addListener('blur', () => visit.close());
    return () => {
      stopListening();
      visit.close();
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

/** The screen as it stands between two changes of its subject, session or focus. */
class Visit {
  /** Another one after each mount: a request does not outlive its screen, even if that comes back. */
  opening: object | null = null;
  readonly identity: unknown;
  readonly token: string | null;
  readonly isFocused: boolean;

  constructor(identity: unknown, token: string | null, isFocused: boolean) {
    this.identity = identity;
    this.token = token;
    this.isFocused = isFocused;
  }

  open() {
    this.opening = {};
  }

  close() {
    this.opening = null;
  }
}
