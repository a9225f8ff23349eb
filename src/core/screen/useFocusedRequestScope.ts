import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { endWhenLeaving, isOnScreen, startVisit, type Visit } from './visit';

/** The `isCurrent` of a visit: whether the answer to a request may still change the screen. */
export type RequestScope = Visit['isCurrent'];

/** The time on the screen until its subject, the account or the focus changes. */
interface Stay {
  subject: unknown;
  account: string | null;
  isFocused: boolean;
  visit: Visit | null;
}

/**
 * Returns `begin`, which gives the `isCurrent` of one request, or null if the screen may not start a request now.
 * `isCurrent` is false for good once the screen has lost the focus, or its subject or the account has changed. `begin`
 * changes then, too, so an effect that depends on it runs again when the user returns to the screen.
 */
export function useFocusedRequestScope(subject: unknown, allowAnonymous = false): () => RequestScope | null {
  const currentVisit = useSharedVisit(subject, allowAnonymous);
  return useCallback(() => currentVisit()?.isCurrent ?? null, [currentVisit]);
}

/** The same with a whole visit, which all requests share until the user leaves the screen. */
export function useSharedVisit(subject: unknown, allowAnonymous = false): () => Visit | null {
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const account = useAuthStore(signedInAccount);
  const readiness = useNavigatorReadiness(isFocused);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a visit cannot begin before the navigator is ready
  const stay = useMemo<Stay>(
    () => ({ subject, account, isFocused, visit: null }),
    [subject, account, isFocused, readiness],
  );

  useLayoutEffect(() => {
    if (!stay.isFocused || (stay.account === null && !allowAnonymous)) return;
    const visit = startVisit(isOnScreen(navigation, stay.account));
    stay.visit = visit;
    return endWhenLeaving('screen', navigation, visit.end);
  }, [allowAnonymous, navigation, stay]);

  return useCallback(() => (stay.visit?.isCurrent() ? stay.visit : null), [stay]);
}

/**
 * A number that changes once the navigator is ready. After a sign-in, the navigator is drawn together with its first
 * screen: until it is ready, `navigation.isFocused()` is false, and no event tells when that changes.
 */
function useNavigatorReadiness(isFocused: boolean): number {
  const navigation = useNavigation();
  const [readiness, setReadiness] = useState(0);
  useEffect(() => {
    if (!isFocused || navigation.isFocused()) return;
    const timer = setTimeout(() => setReadiness((before) => before + 1));
    return () => clearTimeout(timer);
  }, [isFocused, navigation]);
  return readiness;
}
