import { useCallback, useEffect, useRef } from 'react';
import { useFocusedRequestScope } from './useFocusedRequestScope';
import { type OwnVisit, startVisit, type Visit } from './visit';

/**
 * For what a screen reads: `begin()` gives one reading its visit and ends the reading before, or gives null when the
 * screen may not start any. `begin` changes with the subject, the account and the focus: an effect that
 * depends on it reads anew at each return to the screen.
 */
export function useVisit(subject: unknown): () => Visit | null {
  const beginOnScreen = useFocusedRequestScope(subject);
  const newest = useRef<OwnVisit>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `beginOnScreen` is another stay on the screen
  useEffect(() => () => newest.current?.end(), [beginOnScreen]);

  return useCallback(() => {
    const isOnScreen = beginOnScreen();
    if (!isOnScreen) return null;
    newest.current?.end();
    newest.current = startVisit(isOnScreen);
    return newest.current;
  }, [beginOnScreen]);
}
