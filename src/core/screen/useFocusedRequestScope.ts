import { useIsFocused, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { signedInAccount, useAuthStore } from '../session/authStore';
import { endWhenLeaving, isOnScreen, startVisit, type Visit } from './visit';

/** The `isCurrent` of a visit: whether the request it guards may still act on the screen. */
export type RequestScope = Visit['isCurrent'];

/** The screen between two changes of its subject, account or focus. */
interface Stay {
  subject: unknown;
  /** Who is signed in. */
  account: string | null;
  isFocused: boolean;
  visit: Visit | null;
}

/**
 * For a screen: `begin()` gives the `isCurrent` of one request, or null when the screen may not start any. It is false
 * for good once the screen has lost the focus or closed, and once its subject or the account has changed.
 * `begin` itself changes then, too: an effect that depends on it starts over on the way back.
 */
export function useFocusedRequestScope(subject: unknown, allowAnonymous = false): () => RequestScope | null {
  const stay = useStay(subject, allowAnonymous);
  return useCallback(() => stay()?.isCurrent ?? null, [stay]);
}

/** The same with a whole visit, which all requests of one stay on the screen share. */
export function useStay(subject: unknown, allowAnonymous = false): () => Visit | null {
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const account = useAuthStore(signedInAccount);
  const navigatorStands = useNavigatorStands(isFocused);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what could not begin before the navigator stood begins anew
  const stay = useMemo<Stay>(
    () => ({ subject, account, isFocused, visit: null }),
    [subject, account, isFocused, navigatorStands],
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
 * Another number once a navigator that was drawn with this screen has taken its place, as after a sign-in: until then it
 * says that nothing is in front, and tells nobody when that changes.
 */
function useNavigatorStands(isFocused: boolean): number {
  const navigation = useNavigation();
  const [looks, setLooks] = useState(0);
  useEffect(() => {
    if (!isFocused || navigation.isFocused()) return;
    const timer = setTimeout(() => setLooks((before) => before + 1));
    return () => clearTimeout(timer);
  }, [isFocused, navigation]);
  return looks;
}
