import { useCallback, useEffect, useRef } from 'react';
import { useFocusedRequestScope } from './useFocusedRequestScope';
import { type OwnVisit, startVisit, type Visit } from './visit';

/**
 * For what a screen reads. Returns `begin`, which ends the visit of the reading before and gives a new one, or null if
 * the screen may not read now. `begin` changes with the subject, the account and the focus, so an effect that depends
 * on it reads again at each return to the screen.
 */
export function useVisit(subject: unknown): () => Visit | null {
  const beginOnScreen = useFocusedRequestScope(subject);
  const newest = useRef<OwnVisit>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `beginOnScreen` changes when the user leaves the screen
  useEffect(() => () => newest.current?.end(), [beginOnScreen]);

  return useCallback(() => {
    const isOnScreen = beginOnScreen();
    if (!isOnScreen) return null;
    newest.current?.end();
    newest.current = startVisit(isOnScreen);
    return newest.current;
  }, [beginOnScreen]);
}
