import { useEffect, useState } from 'react';
import { onAppState } from '@/platform/appState';
import { type StillReady, watchFirstScreen } from './firstScreenWatch';

/** Watches the first screen until the start-up is complete. After that, the returned functions do nothing. */
export function useFirstScreenReady(startupComplete: boolean, onReady: (stillReady: StillReady) => void) {
  const [watch] = useState(() => watchFirstScreen(onReady));

  useEffect(() => {
    if (startupComplete) return;
    const stopListening = onAppState(watch.check);
    return () => {
      stopListening();
      watch.stop();
    };
  }, [startupComplete, watch]);

  return watch;
}
