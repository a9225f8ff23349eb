import { appState, onAppState } from '@/platform/appState';
import type { Unsubscribe } from '@/platform/types';

/** Calls `listener` each time the app comes back to the foreground. */
export function onReturnToApp(listener: () => void): Unsubscribe {
  let previous = appState();
  return onAppState((state) => {
    const returns = state === 'active' && previous !== 'active';
    previous = state;
    if (returns) listener();
  });
}
